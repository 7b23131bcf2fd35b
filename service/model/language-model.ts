import { array, nullish, object, optional, parse, string, unknown } from 'valibot';
import { createLogger } from '../../common/logger.ts';
import { modelAddress } from '../../common/model-address.ts';
import { consumeSse } from '../../common/server/event-stream.ts';
import { environment } from '../../platform/environment.mjs';
import { Turns } from './turns.ts';

/** The one place that knows how to ask a language model: any server that speaks the chat-completions protocol. */

export interface ModelMessage {
  readonly role: 'user' | 'assistant';
  readonly content: string;
}

export interface ModelRequest {
  /** What the model is to do, and how. Nothing that somebody else has written stands here. */
  readonly instructions: string;
  /** What it works on. The last message is the request itself. */
  readonly messages: readonly ModelMessage[];
  /** Nobody waits for the answer: others go first, and have it begin anew, and the model may be silent for long. */
  readonly isPatient?: boolean;
  /** Whether it still has to be asked, once its turn has come. */
  readonly isWanted?: () => boolean;
  readonly signal?: AbortSignal;
}

/** The server is missing, silent or broken, or its answer isn't complete. */
export class ModelFailure extends Error {
  override readonly name = 'ModelFailure';
}

export interface ModelOptions {
  readonly model: string;
  /** With a slash at its end. */
  readonly address: string;
  readonly key?: string;
  /** How long a model may be silent while somebody waits, and while nobody does. */
  readonly silenceMs?: readonly [waitedFor: number, patient: number];
}

const logger = createLogger('service');

const USUAL_ADDRESS = 'http://127.0.0.1:11434/v1';
const SILENCE_MS = [20_000, 300_000] as const;
/** No text that anybody asks for is longer. */
const MOST_CHARACTERS = 40_000;
/** With all that a model thinks before. */
const MOST_WITH_THOUGHTS = 200_000;
/** How servers refuse a request that has something they don't know. */
const REFUSALS: readonly number[] = [400, 422];
const LOOP = /(.{12,400}?)\1{5}$/s;

/** Servers that keep a model's thoughts apart from its text have two names for them. */
const Delta = object({ content: nullish(string()), reasoning: nullish(string()), reasoning_content: nullish(string()) });
const Piece = object({
  choices: optional(array(object({ delta: optional(Delta), finish_reason: nullish(string()) })), []),
  error: optional(unknown()),
});

/** What some models think aloud before they answer. */
const THOUGHTS = /^\s*<think>.*?(?:<\/think>\s*|$)/s;
const answerIn = (text: string) => ('<think>'.startsWith(text.trim()) ? '' : text.replace(THOUGHTS, ''));

export class LanguageModel {
  readonly #options: ModelOptions;
  readonly #turns = new Turns();
  /** Whether the server refuses to have a model answer at once. */
  #mustThink = false;

  constructor(options: ModelOptions) {
    this.#options = options;
  }

  /**
   * Answers the whole text; `onText` gets each of its pieces as it comes. Rejects with a `ModelFailure` wherever the text
   * isn't complete, and with the signal's reason once that has aborted.
   */
  write(request: ModelRequest, onText: (piece: string) => void = () => {}): Promise<string> {
    const { isPatient = false, isWanted = () => true, signal } = request;
    return this.#turns.run(isPatient, async (interrupted) => {
      if (!isWanted()) throw new ModelFailure('Nobody needs the text any more');
      return this.#ask({ ...request, signal: signal ? AbortSignal.any([signal, interrupted]) : interrupted }, onText);
    });
  }

  /**
   * What a model thinks before it answers takes minutes on many computers, and more room than small servers have: so it is told
   * not to. Some servers don't know that, or have models that can't but think.
   */
  async #send({ instructions, messages }: ModelRequest, signal: AbortSignal): Promise<Response> {
    const { model, address, key } = this.#options;
    const send = (effort: object) =>
      fetch(`${address}chat/completions`, {
        method: 'POST',
        // The key goes to the server that was named, and nowhere else.
        redirect: 'error',
        headers: { 'Content-Type': 'application/json', ...(key && { Authorization: `Bearer ${key}` }) },
        body: JSON.stringify({ model, stream: true, ...effort, messages: [{ role: 'system', content: instructions }, ...messages] }),
        signal,
      });
    const response = await send(this.#mustThink ? {} : { reasoning_effort: 'none' });
    if (this.#mustThink || !REFUSALS.includes(response.status)) return response;
    await response.body?.cancel();
    const other = await send({});
    this.#mustThink = other.ok;
    return other;
  }

  async #ask(request: ModelRequest, onText: (piece: string) => void): Promise<string> {
    const { isPatient, signal } = request;
    signal?.throwIfAborted();
    const { silenceMs = SILENCE_MS } = this.#options;
    const staleTimeoutMs = silenceMs[isPatient ? 1 : 0];
    const ending = new AbortController();
    const end = () => ending.abort(signal?.reason);
    signal?.addEventListener('abort', end);
    const timer = setTimeout(() => ending.abort(new Error('The model is silent')), staleTimeoutMs);
    let whole = '';
    let thoughts = '';
    let told = 0;
    let isComplete = false;
    try {
      const response = await this.#send(request, ending.signal);
      timer.refresh();
      await consumeSse(
        response,
        ({ data }) => {
          if (isComplete || data === '[DONE]') return;
          const { choices, error } = parse(Piece, JSON.parse(data));
          if (error) throw new Error('The server reports a failure');
          const { content, reasoning, reasoning_content } = choices[0]?.delta ?? {};
          whole += content ?? '';
          thoughts += reasoning ?? reasoning_content ?? '';
          // What only keeps the line open isn't the model's.
          if (content || reasoning || reasoning_content) timer.refresh();
          const text = answerIn(whole);
          const isEndless = text.length > MOST_CHARACTERS || whole.length + thoughts.length > MOST_WITH_THOUGHTS;
          if (isEndless || [whole, thoughts].some((told) => LOOP.test(told.slice(-2400)))) throw new Error('The text has no end');
          if (text.length > told) onText(text.slice(told));
          told = Math.max(told, text.length);
          isComplete = choices[0]?.finish_reason === 'stop';
        },
        { signal: ending.signal },
      );
      if (!isComplete) throw new Error('The text breaks off');
      return answerIn(whole);
    } catch (failure) {
      signal?.throwIfAborted();
      throw new ModelFailure(failure instanceof Error ? failure.message : 'unknown', { cause: failure });
    } finally {
      clearTimeout(timer);
      signal?.removeEventListener('abort', end);
    }
  }
}

/** The model that whoever started Zelu has named, if any. Where its server can't be asked safely, Zelu says so and does without. */
export function namedModel({ ZELU_MODEL, ZELU_MODEL_URL, ZELU_MODEL_KEY } = environment): LanguageModel | undefined {
  if (!ZELU_MODEL) return undefined;
  const address = modelAddress(ZELU_MODEL_URL || USUAL_ADDRESS);
  if (!address) {
    logger.error(
      'Zelu writes without a language model: ZELU_MODEL_URL must be an address that begins with "https://", or with "http://127.0.0.1" on this computer.',
    );
    return undefined;
  }
  return new LanguageModel({ model: ZELU_MODEL, address, ...(ZELU_MODEL_KEY && { key: ZELU_MODEL_KEY }) });
}
