import { vi } from 'vitest';

/**
 * Test files share a process, so that only the first waits for what packages load. Each begins as the first did:
 * it gets all modules of ours anew, and finds the process and its page as they were.
 */

type World = readonly (readonly [object, ReadonlyMap<PropertyKey, PropertyDescriptor>])[];

const shared = globalThis as { firstWorld?: World; jsdom?: { window: object } };
const isPage = shared.jsdom !== undefined;

/** The test runner keeps its own state there, too. */
const keysOf = (thing: object) => Reflect.ownKeys(thing).filter((key) => typeof key === 'string' && !key.startsWith('__vitest'));

const descriptorsOf = (thing: object) =>
  new Map(keysOf(thing).map((key) => [key, Object.getOwnPropertyDescriptor(thing, key) as PropertyDescriptor]));

/** All that tests put something of their own on: the global values, and in pages the prototypes of all elements and events. */
function remember(): World {
  const things: object[] = [globalThis];
  if (isPage) {
    const classes = Object.getOwnPropertyNames(shared.jsdom?.window).map((name) => (globalThis as Record<string, unknown>)[name]);
    things.push(document, navigator, ...classes.flatMap((each) => (typeof each === 'function' && each.prototype ? [each.prototype] : [])));
  }
  return [...new Set(things)].map((thing) => [thing, descriptorsOf(thing)]);
}

function restore(world: World): void {
  for (const [thing, first] of world) {
    for (const key of keysOf(thing)) if (!first.has(key)) Reflect.deleteProperty(thing, key);
    for (const [key, descriptor] of first) {
      const { value, get } = Object.getOwnPropertyDescriptor(thing, key) ?? {};
      if (value !== descriptor.value || get !== descriptor.get) Reflect.defineProperty(thing, key, descriptor);
    }
  }
}

vi.useRealTimers();
vi.unstubAllEnvs();
vi.unstubAllGlobals();
vi.resetModules();
if (isPage) {
  const { cleanup } = await import('@testing-library/react');
  cleanup();
  for (const root of [document.documentElement, document.head, document.body]) for (const name of root.getAttributeNames()) root.removeAttribute(name);
  document.head.replaceChildren();
  document.body.replaceChildren();
  localStorage.clear();
  sessionStorage.clear();
  history.replaceState(null, '', '/');
}
if (shared.firstWorld) restore(shared.firstWorld);
else shared.firstWorld = remember();
