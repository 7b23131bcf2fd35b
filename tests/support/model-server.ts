import { once } from 'node:events';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { json } from 'node:stream/consumers';
import { setTimeout as sleep } from 'node:timers/promises';
import { afterAll, afterEach, beforeAll, beforeEach, vi } from 'vitest';
import type { Environment } from '../../platform/environment.mjs';

/** What the server was asked: the instructions first, the request itself last. */
export interface AskedModel {
  readonly messages: readonly { readonly role: string; readonly content: string }[];
}

/** What it does instead of answering well. */
export type ModelFault = 'refuses' | 'silent' | 'breaks-off' | 'broken-data' | 'endless';

type Answer = string | { readonly fault: ModelFault; readonly after?: string };
type AnswerModel = (asked: AskedModel) => Answer | Promise<Answer>;

/** Plays the server of a language model with answers that were recorded, and all that can go wrong with one. */
export class ModelServer {
  readonly asked: AskedModel[] = [];
  readonly #server: Server;
  readonly #answer: AnswerModel;

  static async start(answer: AnswerModel): Promise<ModelServer> {
    const server = new ModelServer(answer);
    await once(server.#server.listen(0, '127.0.0.1'), 'listening');
    return server;
  }

  private constructor(answer: AnswerModel) {
    this.#answer = answer;
    this.#server = createServer(async (request, response) => {
      const asked = (await json(request)) as AskedModel;
      this.asked.push(asked);
      const given = await this.#answer(asked);
      if (typeof given === 'string') return this.#tell(response, given, true);
      if (given.fault === 'refuses') return void response.writeHead(500).end();
      await this.#tell(response, given.after ?? '', false);
      if (given.fault === 'breaks-off') response.destroy();
      if (given.fault === 'broken-data') response.end('data: {"choices": [{\n\n');
      while (given.fault === 'endless' && !response.destroyed) await this.#tell(response, 'And so on, and so on. ', false);
    });
  }

  get env(): Environment {
    return { ZELU_MODEL: 'recorded', ZELU_MODEL_URL: `http://127.0.0.1:${(this.#server.address() as AddressInfo).port}/v1` };
  }

  stop(): void {
    this.#server.close();
    this.#server.closeAllConnections();
  }

  /** In words, as a model does. */
  async #tell(response: ServerResponse, text: string, isWhole: boolean): Promise<void> {
    if (!response.headersSent) response.writeHead(200, { 'Content-Type': 'text/event-stream' }).flushHeaders();
    const send = (choice: object) => response.write(`data: ${JSON.stringify({ choices: [choice] })}\n\n`);
    for (const content of text.match(/\s*\S+\s*/g) ?? []) {
      send({ delta: { content } });
      await sleep(1);
    }
    if (!isWhole) return;
    send({ delta: {}, finish_reason: 'stop' });
    response.end('data: [DONE]\n\n');
  }
}

/** What a test has to do with the model that Zelu finds. */
export interface TestModel {
  /** May change at any time. Each test begins with the first one. */
  answer: AnswerModel;
  server: ModelServer;
}

/** Gives each test a model, or all tests of a file that build on each other the same. */
export function prepareModel(answer: AnswerModel = () => 'UNKNOWN', { isContinued = false } = {}): TestModel {
  const model = {} as TestModel;
  const [before, after] = isContinued ? [beforeAll, afterAll] : [beforeEach, afterEach];
  before(async () => {
    model.answer = answer;
    model.server = await ModelServer.start((asked) => model.answer(asked));
    for (const [name, value] of Object.entries(model.server.env)) vi.stubEnv(name, value);
  });
  after(() => {
    vi.unstubAllEnvs();
    model.server.stop();
  });
  return model;
}

/** Lets a person answer: each request becomes a file in the folder, and the answer is what stands in the one beside it. */
export function askPerson(folder: string): (asked: AskedModel) => Promise<string> {
  mkdirSync(folder, { recursive: true });
  let count = 0;
  return async ({ messages }) => {
    const name = `${folder}/${++count}`;
    writeFileSync(`${name}-asked.md`, messages.map(({ role, content }) => `# ${role}\n\n${content}\n`).join('\n'));
    while (!existsSync(`${name}-answer.md`)) await sleep(500);
    await sleep(500);
    return readFileSync(`${name}-answer.md`, 'utf8');
  };
}
