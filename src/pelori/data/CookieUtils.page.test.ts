import { expect, test } from 'vitest';
import { CookieUtils } from './CookieUtils.ts';

test('finds a cookie by its whole name', () => {
  CookieUtils.setCookieValue('notice-xa.b', 'other', 60);
  expect(CookieUtils.getCookieValue('a.b')).toBeNull();
  CookieUtils.setCookieValue('a.b', true, 60);
  CookieUtils.setCookieValue('empty', '', 60);
  expect(CookieUtils.getCookieValue('a.b')).toBe('true');
  expect(CookieUtils.getCookieValue('a?b')).toBeNull();
  expect(CookieUtils.getCookieValue('empty')).toBe('');
  CookieUtils.setCookieValue('a.b', true, 0);
  expect(CookieUtils.getCookieValue('a.b')).toBeNull();
});

test('a name cannot write another cookie or its attributes', () => {
  const name = 'notice-x=1; max-age=0,\n\u0007 y';
  CookieUtils.setCookieValue(name, true, 60);
  expect(CookieUtils.getCookieValue(name)).toBe('true');
  expect(CookieUtils.getCookieValue('notice-x')).toBeNull();
});

test('what is kept on the page of a point holds on every other', () => {
  const { href } = location;
  history.replaceState(null, '', '/station/point/Well01');
  CookieUtils.setCookieValue('read', true, 60);
  history.replaceState(null, '', '/station/');
  expect(CookieUtils.getCookieValue('read')).toBe('true');
  CookieUtils.setCookieValue('read', true, 0);
  history.replaceState(null, '', href);
});
