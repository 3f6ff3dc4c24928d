/*
 * Checks on stubbed globals which host environments lose the pointer event constructors. Both
 * constructors are stubbed before each call, so that a missing one can only come from the function
 * under test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { disableUnreliablePointerEvents } from './disableUnreliablePointerEvents.ts';

afterEach(() => vi.unstubAllGlobals());

// Environment 0 must count as a station although it is falsy; only 1 or no environment keeps the
// constructors.
test.each([
  { external: undefined, kept: true, name: 'no host' },
  { external: {}, kept: true, name: 'a host without an application' },
  { external: { application: { environment: 1 } }, kept: true, name: 'the plain browser' },
  { external: { application: { environment: 0 } }, kept: false, name: 'the operator station' },
  { external: { application: { environment: 3 } }, kept: false, name: 'another station' },
])('$name: pointer events kept: $kept', ({ external, kept }) => {
  vi.stubGlobal('external', external);
  vi.stubGlobal('PointerEvent', class {});
  vi.stubGlobal('MSPointerEvent', class {});
  disableUnreliablePointerEvents();
  for (const name of ['PointerEvent', 'MSPointerEvent'])
    expect(Reflect.get(globalThis, name) != null, name).toBe(kept);
});
