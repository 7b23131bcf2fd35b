import { vi } from 'vitest';

/**
 * Unit tests share a few processes, as it takes longer to load all packages than most tests last. Each file begins as
 * the first one did: with modules of ours that nobody has used, and without what others have left running or changed.
 */

type Start = (...words: unknown[]) => unknown;
type World = Record<string, unknown>;

/** What a process remembers from file to file. */
interface Shared {
  /** Ends what was started, as nobody waits for it any more. */
  readonly endings: (() => void)[];
  /** What tests may put something of their own on, with all properties that it had. */
  readonly things: ReadonlyMap<object, ReadonlyMap<string, PropertyDescriptor>>;
  /** What a page's own properties gave, as these keep what is written to them. */
  readonly values: ReadonlyMap<string, unknown>;
}

const world = globalThis as World & { sharedByTests?: Shared };
const isPage = 'jsdom' in world;

/** The test runner keeps its own state beside them. */
const keysOf = (thing: object) => Object.getOwnPropertyNames(thing).filter((key) => !/^(__vitest|sharedByTests$)/.test(key));

const descriptorsOf = (thing: object) =>
  new Map(keysOf(thing).map((key) => [key, Object.getOwnPropertyDescriptor(thing, key) as PropertyDescriptor]));

function* changeableThings(): Generator<object> {
  yield globalThis;
  if (!isPage) return;
  yield document;
  yield navigator;
  for (const name of Object.getOwnPropertyNames((world.jsdom as { window: object }).window)) {
    const { prototype } = Object(world[name]) as { prototype?: unknown };
    if (typeof prototype === 'object' && prototype) yield prototype;
  }
}

function prepare(): Shared {
  const endings: Shared['endings'] = [];
  const follow = (target: World, name: string, end: (words: unknown[], started: unknown) => void) => {
    const start = target[name] as Start;
    const followed: Start = (...words) => {
      const started = start.apply(target, words);
      endings.push(() => end(words, started));
      return started;
    };
    target[name] = Object.assign(followed, start);
  };
  const { clearTimeout, cancelAnimationFrame } = globalThis;
  for (const name of ['setTimeout', 'setInterval']) follow(world, name, (_, timer) => clearTimeout(timer as NodeJS.Timeout));
  if (isPage) {
    follow(world, 'requestAnimationFrame', (_, frame) => cancelAnimationFrame(frame as number));
    for (const target of [window, document]) {
      const remove = target.removeEventListener.bind(target) as Start;
      follow(target as unknown as World, 'addEventListener', (words) => remove(...words));
    }
  }
  const things = new Map([...changeableThings()].map((thing) => [thing, descriptorsOf(thing)]));
  const ownOfPage = [...descriptorsOf(globalThis)].filter(([, { get, set }]) => isPage && get && set);
  return { endings, things, values: new Map(ownOfPage.map(([name]) => [name, world[name]])) };
}

function beginAnew({ endings, things, values }: Shared): void {
  for (const end of endings.splice(0)) end();
  for (const [thing, first] of things) {
    for (const key of keysOf(thing)) if (!first.has(key)) Reflect.deleteProperty(thing, key);
    for (const [key, descriptor] of first) {
      const { value, get } = Object.getOwnPropertyDescriptor(thing, key) ?? {};
      if (value !== descriptor.value || get !== descriptor.get) Reflect.defineProperty(thing, key, descriptor);
    }
  }
  for (const [name, value] of values) if (!Object.is(world[name], value)) world[name] = value;
}

async function clearPage(): Promise<void> {
  const { cleanup } = await import('@testing-library/react');
  cleanup();
  getSelection()?.removeAllRanges();
  for (const element of [document.documentElement, document.head, document.body])
    for (const name of element.getAttributeNames()) element.removeAttribute(name);
  for (const element of [document.head, document.body]) element.replaceChildren();
  // The focus of what is gone would stay in the page.
  const last = document.body.appendChild(document.createElement('button'));
  last.focus();
  last.blur();
  last.remove();
  for (const storage of [localStorage, sessionStorage]) storage.clear();
  history.replaceState(null, '', '/');
}

vi.useRealTimers();
vi.unstubAllEnvs();
vi.unstubAllGlobals();
vi.resetModules();
if (isPage) await clearPage();
if (world.sharedByTests) beginAnew(world.sharedByTests);
else world.sharedByTests = prepare();
