import { describe, expect, test } from 'vitest';
import { decodeText, encodeName, PageUrl, parseQuery } from './PageUrl.ts';

describe('an address', () => {
  test.each([
    { url: 'http://site/station/point/P1?view=trend#top', fileName: 'P1', query: { view: 'trend' } },
    {
      url: 'sysEquipment?kyvhistoryentryid=1-2',
      fileName: 'sysEquipment',
      query: { kyvhistoryentryid: '1-2' },
    },
    { url: 'file:///C:/My Displays/sysEquipment.htm', fileName: 'sysEquipment.htm', query: {} },
    { url: 'http://site/?a&b=&c=1&c=2&d=x=y', fileName: '', query: { a: null, b: '', c: '1', d: 'x=y' } },
    { url: 'page?p=50%20%&q=A+B%20C', fileName: 'page', query: { p: '50 %', q: 'A+B C' } },
  ])('$url', ({ url, fileName, query }) => {
    const parsed = new PageUrl(url);
    expect(`${parsed}`).toBe(url);
    expect(parsed.fileName).toBe(fileName);
    expect(Object.fromEntries(parsed.query)).toEqual(query);
  });

  test('a parameter is replaced wherever it stood', () => {
    const url = new PageUrl('page?a=1&b=2&a=3#top');
    expect(`${url.withParameter('a', '4')}`).toBe('page?b=2&a=4#top');
    expect(`${url.withParameter('a', null).withParameter('b', null)}`).toBe('page#top');
  });
});

test.each(['A B/C', '50 %', 'A%20B', '100%25', 'Tür & Tor=1?', 'P+1'])(
  'the name %s survives its address',
  (name) => {
    const value = parseQuery(`p=${encodeName(name)}`).get('p') as string;
    expect(decodeText(value)).toBe(name);
  },
);
