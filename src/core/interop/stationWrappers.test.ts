/*
 * Runs the wrappers around the operator station twice over: without any station, to pin down their
 * quiet values and their errors, and against a StationDouble that records the calls reaching it.
 * Each group installs a fresh double before a test and removes it afterwards, so that changed host
 * fields or dictionary entries don't leak into the next one. The tests then compare return values
 * with what the double recorded, by member name and arguments.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { hostFailure } from '#hosts/station/HostDictionaryDouble.ts';
import { safeArray, safeArrayItems } from '#hosts/station/SafeArrayDouble.ts';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { ComUtils } from './ComUtils.ts';
import { StateManagerBase } from './StateManagerBase.ts';
import { StationAutomation } from './StationAutomation.ts';
import { StationServices } from './StationServices.ts';

/**
 * No station is there to place a callout at it, so an empty object can stand for the element.
 */
const element = {} as Element;

test('outside the station, automation is quiet and the services raise', () => {
  expect({
    file: StationAutomation.findFile('a.svg'),
    security: StationAutomation.operatorSecurityLevel(),
    console: StationAutomation.isTelvane(),
    degraded: StationAutomation.inConsoleDegradedMode(),
    links: StationAutomation.getDisplayLinkGroups(),
    dictionary: StationAutomation.getStationDictionary(),
    command: StationAutomation.executeOperatorCommand('PAGE'),
    callout: StationAutomation.showCallout(element, 'Sure?', 1, 0),
    page: StationAutomation.currentPage('b.htm'),
  }).toEqual({
    file: null,
    security: 0,
    console: false,
    degraded: false,
    links: null,
    dictionary: null,
    command: undefined,
    callout: undefined,
    page: null,
  });
  // Each call is wrapped in a function, because toThrow has to make the call itself to catch the
  // error.
  expect(() => StationServices.getLogger('')).toThrow();
  expect(() => StationServices.getDictionary()).toThrow();
  expect(() => StationServices.getDisplayDataRepository()).toThrow();
});

describe('in the station', () => {
  let station: StationDouble;

  beforeEach(() => {
    station = new StationDouble().install();
  });
  afterEach(() => station.remove());

  test('calls reach the host with their fixed arguments', () => {
    StationAutomation.invokeMessages(true, ['state'], ['new']);
    StationAutomation.invokeProcedureExplorer('FIC101');
    StationAutomation.UrlAinUrlB('a', 'b');
    // Only one of these two calls reaches the host: the expected list has a single MessageZoneText
    // entry, with the empty text. Null therefore leaves the zone as it is, while an empty string
    // is passed on.
    StationAutomation.showMessageZoneText(null);
    StationAutomation.showMessageZoneText('');
    StationServices.getShellObject();
    // Entries recorded without arguments are left out. The rest must match in call order,
    // including the trailing values that the wrappers add themselves, such as true and 0 after the
    // two parts of UrlAinUrlB.
    expect(station.calls.filter((call) => call.args)).toEqual([
      { member: 'application.InvokeMessages', args: [true, ['state'], ['new'], true, 0] },
      { member: 'application.InvokeProcedureExplorer', args: ['FIC101', 0] },
      { member: 'HTMLHelpers.UrlAinUrlB', args: ['a', 'b', true, 0] },
      { member: 'application.MessageZoneText', args: [''] },
      { member: 'application.CreateWhitelistedObject', args: ['WScript.Shell', 1] },
    ]);
  });

  test('the server is lost while status field 5 is 1', () => {
    expect(StationAutomation.inConsoleDegradedMode()).toBe(false);
    station.statusFields[5] = 1;
    expect(StationAutomation.inConsoleDegradedMode()).toBe(true);
  });

  test('an application object under its other name serves as well', () => {
    // The object moves to the other name and the first one becomes null, so the command can arrive
    // only through the capitalised name, which the record then shows.
    station.host.Application = station.host.application;
    station.host.application = null;
    StationAutomation.executeOperatorCommand('PAGE');
    expect(station.argumentsOf('Application.ExecuteOperatorCommand')).toEqual([['PAGE']]);
  });

  test('parts that a station lacks give quiet values', () => {
    // Each part is taken away separately from the host, which itself stays installed. Navigation
    // falls back to true, not false, so that a display can still change pages when nothing is
    // there to ask.
    station.host.parent.TouchPanel = undefined;
    station.host.FrameworkServices = undefined;
    station.host.SilverlightServices = undefined;
    expect({
      links: StationAutomation.getDisplayLinkGroups(),
      theme: StationServices.getFrameworkSetting('theme'),
      navigation: StationServices.canPerformInternalNavigation('a'),
      clipboard: StationServices.getClipboardCustomDataJSON(),
      signature: StationServices.requestElectronicSignature({}),
    }).toEqual({ links: null, theme: null, navigation: true, clipboard: '', signature: null });
  });

  test('the reply to a signature request arrives as one line', () => {
    const reply = vi.fn();
    StationServices.requestElectronicSignature('request', reply);
    // Without a callback the request still hands the host a handler, and calling that must do no
    // harm. The loop below answers both requests, yet reply is called once.
    StationServices.requestElectronicSignature('request');
    for (const [, handler] of station.argumentsOf('SilverlightServices.RequestElectronicSignature')) {
      (handler as { OnElectronicSignatureReply(text: string): void }).OnElectronicSignatureReply(
        'signed\r\n by\n op',
      );
    }
    // Line breaks are dropped, not replaced: the blanks in "signed by op" are those that already
    // stood before "by" and "op".
    expect(reply.mock.calls).toEqual([['signed by op']]);
  });

  test('lists and safe arrays turn into each other', () => {
    expect(ComUtils.safeArrayToJsArray(safeArray(['a', null, 0], 3))).toEqual(['a', null, 0]);
    // The result is 5, the number of elements, whatever the second argument of the double.
    expect(ComUtils.getSafeArrayBaseDimension(safeArray([1, 2, 3, 4, 5], -2))).toBe(5);
    expect(safeArrayItems(ComUtils.jsArrayToSafeArray([7, 'b']))).toEqual([7, 'b']);
    expect(ComUtils.safeArrayToJsArray(ComUtils.jsArrayToSafeArray([]))).toEqual([]);
    // Having a length is not enough: an object that merely resembles an array is refused, and the
    // message quotes it as JSON.
    expect(() => ComUtils.jsArrayToSafeArray({ length: 1 } as never)).toThrow(
      'jsArrayToSafeArray accepts only an array | arg {"length":1}',
    );
  });
});

describe('station dictionaries', () => {
  // Created once, before any double is installed, while each test gets a new station. This works
  // only as long as the manager looks the station up at each call and keeps no reference to it.
  const states = new StateManagerBase();
  let station: StationDouble;

  beforeEach(() => {
    station = new StationDouble().install();
  });
  afterEach(() => station.remove());

  test('a new key is added, a known one overwritten, only the second dictionary persists', () => {
    states.saveState('pane', 'true');
    states.saveState('pane', 'false');
    states.saveStateToDisk('links', '[]');
    expect(states.getState('pane')).toBe('false');
    expect(states.getStateFromDisk('links')).toBe('[]');
    // The second save of "pane" leaves no further Add, so it went through the existing entry. The
    // third argument, true, is passed only for the dictionary that persists.
    expect(station.argumentsOf('application.Dictionary.Add')).toEqual([['pane', 'true']]);
    expect(station.argumentsOf('parent.Dictionary.Add')).toEqual([['links', '[]', true]]);
    states.forgetState('pane');
    // Forgetting a key that is already gone must pass without an error.
    states.forgetState('pane');
    expect(states.getState('pane')).toBeNull();
  });

  test.each([
    { name: 'a busy station', number: -2147417843, added: 0 },
    { name: 'another failure', number: -2147467259, added: 1 },
  ])('a write refused by $name', ({ number, added }) => {
    // Assigning an entry fails here with the given number. The busy failure has to reach the
    // caller with no Add attempted, whereas the other one is taken to mean an unknown key, so that
    // one Add follows.
    const refusal = hostFailure(number);
    station.applicationDictionary.Item = () => {
      throw refusal;
    };
    const save = () => states.saveState('pane', 'true');
    // The expected count also selects the outcome: 0 is falsy and leads to the branch that expects
    // the error.
    if (added) save();
    else expect(save).toThrow(refusal);
    expect(station.argumentsOf('application.Dictionary.Add')).toHaveLength(added);
  });

  test('outside the station, reading gives null and writing raises', () => {
    // Undoes the beforeEach of this group; afterEach then removes the double a second time, which
    // it has to tolerate.
    station.remove();
    expect(states.getState('pane')).toBeNull();
    expect(states.getStateFromDisk('links')).toBeNull();
    expect(() => states.forgetState('pane')).not.toThrow();
    expect(() => states.saveState('pane', 'true')).toThrow();
    expect(() => states.saveStateToDisk('links', '[]')).toThrow();
  });
});
