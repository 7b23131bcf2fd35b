import { afterAll, afterEach, beforeAll, beforeEach } from 'vitest';
import { TestApplication, TestHome } from './application.ts';
import { startDesktop, type TestDesktop } from './desktop.ts';
import { keepEvidence } from './evidence.ts';
import { TestService } from './service.ts';

export interface JourneyOptions {
  /** A journey that opens no window needs no screen. */
  readonly withDesktop?: boolean;
  readonly withService?: boolean;
  /**
   * Home, service and all that runs in them last for the whole file, so that its journeys build on each other.
   * Once one has failed, the others are skipped: what they find isn't what they expect.
   */
  readonly isContinued?: boolean;
  /** For journeys that listen to recordings, whose sound goes as soon as it is recognised. */
  readonly keepSound?: boolean;
  /** For journeys that look at how something moves, where all others do without motion. */
  readonly withMotion?: boolean;
  /** A page of the tests that Zelu shows in place of its own. Needs a service. */
  readonly page?: string;
}

/** Where a journey takes place. What it starts here ends with it. */
export class Journey {
  desktop!: TestDesktop;
  home!: TestHome;
  /** Only where the journeys ask for a service of their own, which they can stop and start again. */
  service!: TestService;
  /** The one that was started last. */
  application!: TestApplication;
  readonly #page: string | undefined;
  readonly #switches: object;
  #applications: TestApplication[] = [];
  #ends: (() => unknown)[] = [];

  constructor({ page, keepSound = false }: JourneyOptions = {}) {
    this.#page = page;
    this.#switches = { keepSound };
  }

  /** Starts Zelu. */
  start(env: NodeJS.ProcessEnv = {}, words: readonly string[] = [], isUsers = false): TestApplication {
    const { desktop, home } = this;
    const options = { env: { ...this.service?.env, ...env }, arguments: words, page: this.#page, isUsers };
    const application = new TestApplication({ desktop, home, ...options });
    this.#applications.push(application);
    this.endsWith(() => application.stop());
    this.application = application;
    return application;
  }

  /** Starts Zelu after ending what runs. */
  async restart(env: NodeJS.ProcessEnv = {}): Promise<TestApplication> {
    for (const application of this.#applications) await application.stop();
    return this.start(env);
  }

  async startService(secret?: string): Promise<void> {
    this.service = await TestService.start(this.home, secret, this.#switches);
  }

  /** Starts a service that has ended, with all that it had. */
  restartService(): Promise<void> {
    return this.startService(this.service.secret);
  }

  /** What all its applications have printed, the oldest first. */
  get outputs(): string[] {
    return this.#applications.map(({ output }) => output);
  }

  /** Ends something along with the journey, before whatever was there earlier. */
  endsWith(end: () => unknown): void {
    this.#ends.push(end);
  }

  async end(): Promise<void> {
    const ends = [() => this.home.remove(), () => this.service?.stop(), ...this.#ends].reverse();
    [this.#applications, this.#ends] = [[], []];
    const failures: unknown[] = [];
    // What went on running would disturb the journeys that follow.
    for (const end of ends)
      await Promise.resolve()
        .then(end)
        .catch((failure) => failures.push(failure));
    if (failures.length > 0) throw failures[0];
  }
}

/** Gives the journeys of a test file one screen, and each of them a home of its own. */
export function prepareJourneys(options: JourneyOptions = {}): Journey {
  const { withDesktop = true, withService = false, isContinued = false, withMotion = false } = options;
  if (withMotion) delete process.env.JOURNEY_CALM;
  const journey = new Journey(options);
  const [beforeIt, afterIt] = isContinued ? [beforeAll, afterAll] : [beforeEach, afterEach];
  if (withDesktop) {
    beforeAll(async () => {
      journey.desktop = await startDesktop();
      // Windows that the test file opens by itself appear there, too.
      Object.assign(process.env, journey.desktop.env);
    });
    afterAll(() => journey.desktop.close());
  }
  let failed: string | undefined;
  if (isContinued) beforeEach(({ skip }) => skip(failed !== undefined, `builds on “${failed}”, which failed`));
  beforeIt(async () => {
    journey.home = new TestHome();
    if (withService) await journey.startService();
  });
  afterIt(() => journey.end());
  // The last hook is the first to run: everything is still there.
  afterEach(({ task }) => {
    if (task.result?.state === 'fail') failed ??= task.name;
    return keepEvidence(task, journey);
  });
  // biome-ignore lint/correctness/noEmptyPattern: Vitest reads from the pattern what a hook wants to have.
  afterAll(({}, suite) => keepEvidence(suite, journey));
  return journey;
}
