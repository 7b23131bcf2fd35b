import { afterAll, afterEach, beforeAll, beforeEach } from 'vitest';
import { TestApplication, TestHome } from './application.ts';
import { startDesktop, type TestDesktop } from './desktop.ts';
import { TestService } from './service.ts';

/** Where a journey takes place. What it starts here ends with it. */
export class Journey {
  desktop!: TestDesktop;
  home!: TestHome;
  /** Only where the journeys ask for a service of their own, which they can stop and start again. */
  service!: TestService;
  /** The one that was started last. */
  application!: TestApplication;
  #applications: TestApplication[] = [];

  /** Starts Zelu. */
  start(env: NodeJS.ProcessEnv = {}, words: readonly string[] = []): TestApplication {
    const { desktop, home } = this;
    const application = new TestApplication({ desktop, home, env: { ...this.service?.env, ...env }, arguments: words });
    this.#applications.push(application);
    this.application = application;
    return application;
  }

  /** Starts Zelu after ending what runs. */
  async restart(env: NodeJS.ProcessEnv = {}): Promise<TestApplication> {
    await this.#stop();
    return this.start(env);
  }

  async #stop(): Promise<void> {
    for (const application of this.#applications.splice(0)) await application.stop();
  }

  async end(): Promise<void> {
    await this.#stop();
    await this.service?.stop();
    this.home.remove();
  }
}

/** Gives the journeys of a test file one screen, and each of them a home of its own. */
export function prepareJourneys({ withService = false } = {}): Journey {
  const journey = new Journey();
  beforeAll(async () => {
    journey.desktop = await startDesktop();
  });
  afterAll(() => journey.desktop.close());
  beforeEach(async () => {
    journey.home = new TestHome();
    if (withService) journey.service = await TestService.start(journey.home);
  });
  afterEach(() => journey.end());
  return journey;
}
