import type { CaptureChannel } from '../../common/capture.ts';
import { GROWING_DELAYS_MS } from '../../common/concurrency/retry.ts';
import { Slots } from '../../common/concurrency/slots.ts';
import { LOUDNESS_NOTE_BYTES, LOUDNESS_SPAN_BYTES } from '../../common/listening-line.ts';
import { createLogger } from '../../common/logger.ts';
import { plainWords } from '../../common/plain-words.ts';
import { sleep } from '../../common/time.ts';
import type { AccountLanguages } from '../i18n/spoken-language.ts';
import type { LanguageReader } from '../language/reader.ts';
import { spokenSentences, writtenAll } from '../language/talk/spoken-sentences.ts';
import { type Heard, textOf, type Utterance } from '../recogniser/heard.ts';
import type { Recogniser } from '../recogniser/recogniser.ts';
import { RecogniserEnded } from '../recogniser/recogniser-process.ts';
import { nameDuring } from './meeting-names.ts';
import type { OwnerLinks } from './owner-links.ts';
import type { ListeningSessions, Session } from './sessions.ts';
import { sidesOf } from './sides.ts';
import { BYTES_PER_MS, type Place, type Sound, type Sounds } from './sounds.ts';
import type { NewSpeech, Run, Transcripts } from './transcripts.ts';

const logger = createLogger('service');

/** How much sound a note of its loudness is about. */
const NOTE_MS = LOUDNESS_SPAN_BYTES / BYTES_PER_MS;
/** Sound that follows later than this doesn't belong to the same sentence. */
const GAP_MS = 500;
/** How long more sound is waited for: after a whole segment, and where the device has lost its line or is in the middle of one. */
const NEXT_SEGMENT_MS = 1500;
const LATE_SOUND_MS = 30_000;
/** What follows sooner is heard with the same terms, which needn't be read again. */
const IDLE_MS = 30_000;
/** The recogniser's packages may come while the service runs. */
const LOOK_AGAIN_MS = 5000;
const LONGEST_REST_MS = 60_000;

export interface TranscriberOptions {
  readonly sessions: ListeningSessions;
  readonly links: Pick<OwnerLinks, 'hasLine'>;
  readonly sounds: Sounds;
  readonly transcripts: Transcripts;
  readonly recogniser: Pick<Recogniser, 'open' | 'isAvailable'>;
  readonly reader: Pick<LanguageReader, 'read'>;
  readonly languages: Pick<AccountLanguages, 'speakTo'>;
}

/**
 * Brings the sound of one run to the recogniser, and its words to the transcript. Whatever fails on the way, it begins
 * again where the transcript ends.
 */
export class Transcriber {
  readonly #options: TranscriberOptions;
  readonly #run: Run;
  /** Words show up on the pages only while they are spoken, not when an old recording is worked off. */
  readonly #isLive: boolean;
  /** The end of the sound that the recogniser has got so far. */
  #reached: Place = { number: 0, offset: 0 };
  /** Since the transcript last grew. */
  #failures = 0;
  /** When there was last something to hear, on the clock of `performance`. */
  #heardAt = performance.now();
  #wake = () => {};

  constructor(run: Run, options: TranscriberOptions) {
    this.#run = run;
    this.#options = options;
    this.#isLive = this.isRecording;
  }

  /** Whether the run holds the account's open session. */
  get isRecording(): boolean {
    const { run, account } = this.#run;
    return this.#options.sessions.open(account)?.run === run;
  }

  /** There is more sound, or the session isn't as it was. */
  wake(): void {
    this.#wake();
  }

  /** Resolves when there is nothing more to do for now. */
  async run(): Promise<void> {
    const { recogniser, transcripts } = this.#options;
    let isDeadly = false;
    for (;;) {
      try {
        if (isDeadly) this.#leaveOut();
        isDeadly = false;
        while (!recogniser.isAvailable) await sleep(LOOK_AGAIN_MS);
        await this.#follow();
        if (this.#isLive) transcripts.tell(this.#run.account, [], '');
        return;
      } catch (failure) {
        isDeadly ||= failure instanceof RecogniserEnded;
        logger.warn(`Words could not be recognised, and are tried again: ${(failure as Error).message}`);
        await sleep(GROWING_DELAYS_MS[this.#failures++] ?? LONGEST_REST_MS);
      }
    }
  }

  /** The recogniser dies of this sound each time, or nothing after it would ever be understood. */
  #leaveOut(): void {
    const { sessions, transcripts } = this.#options;
    const { run, account } = this.#run;
    const session = sessions.ofRun(account, run);
    if (session) transcripts.advance(session, run, this.#reached, []);
    this.#failures = 0;
  }

  async #follow(): Promise<void> {
    const { sessions, links, recogniser, sounds, transcripts } = this.#options;
    const { run, account } = this.#run;
    let place = transcripts.placeIn(run);
    if (!sounds.after(run, place)) return;
    const hearing = recogniser.open(account, { urgency: this.#isLive ? 'now' : 'later' });
    const heard = new HeardSound();
    let isFinished = true;
    try {
      // Its chat may be deleted meanwhile.
      while (sessions.ofRun(account, run)) {
        const sound = sounds.after(run, place);
        if (sound) {
          if (!isFinished && !heard.isFollowedBy(sound)) await this.#take(await hearing.finish(), heard);
          heard.add(sound);
          place = { number: sound.number, offset: sound.offset + sound.pcm.length };
          this.#reached = place;
          await this.#take(await hearing.hear(sound.pcm), heard);
          this.#heardAt = performance.now();
          isFinished = false;
        } else if (isFinished) {
          if (!this.isRecording || !(await this.#more(IDLE_MS))) return;
        } else {
          const { isWhole } = sounds.segment(run, place.number);
          const session = sessions.open(account);
          const isOver = isWhole && !this.isRecording;
          const isLate = !isWhole || !session || !links.hasLine(session);
          if (!isOver && (await this.#more(isLate ? LATE_SOUND_MS : NEXT_SEGMENT_MS))) continue;
          await this.#take(await hearing.finish(), heard);
          isFinished = true;
        }
      }
    } finally {
      hearing.close();
    }
  }

  async #take({ utterances, draft, settledMs }: Heard, heard: HeardSound): Promise<void> {
    const { sessions, transcripts, languages } = this.#options;
    const { run, account } = this.#run;
    const started = sessions.ofRun(account, run);
    const speech = started
      ? (await Promise.all(utterances.flatMap((words) => heard.place(words, started)).map((turn) => this.#read(turn)))).flat()
      : [];
    // Its chat may have been deleted meanwhile.
    const session = speech.length > 0 ? sessions.ofRun(account, run) : started;
    if (!session) return;
    languages.speakTo(account, () => transcripts.advance(session, run, heard.at(settledMs), speech));
    if (settledMs > 0) this.#failures = 0;
    heard.forgetBefore(settledMs);
    // The next session may have begun, whose page shows only its own words.
    const open = sessions.open(account);
    const told = speech.map(({ words, sentences }) => (sentences ? writtenAll({ sentences }) : words));
    if (this.#isLive && (!open || open.run === run)) transcripts.tell(account, told, draft);
  }

  /** Cuts where a sentence ends and somebody else goes on, whom the meeting's program names. What nobody can read is still said. */
  async #read({ source, words, startMs, endMs, nameIn }: Turn): Promise<NewSpeech[]> {
    const name = nameIn({ startMs, endMs });
    try {
      const sentences = await spokenSentences(words, this.#options.reader);
      // Between two speakers the program names nobody, and it notices the next one a moment late.
      const names = sentences.map((sentence) => nameIn(sentence) || name);
      const begins = names.flatMap((name, begin) => (name === names[begin - 1] ? [] : [begin]));
      return begins.map((begin, turn) => {
        const own = sentences.slice(begin, begins[turn + 1]);
        return {
          source,
          words: own.map(({ words }) => words).join(' '),
          startMs: own[0]?.startMs ?? startMs,
          endMs: own.at(-1)?.endMs ?? endMs,
          name: names[begin],
          sentences: own,
        };
      });
    } catch (failure) {
      logger.warn(`Sentences could not be told apart: ${(failure as Error).message}`);
      return [{ source, words: plainWords(textOf(words)), startMs, endMs, name }];
    }
  }

  /** Answers false when no sound has come for so long, whatever else has happened meanwhile. */
  #more(timeoutMs: number): Promise<boolean> {
    return new Promise((resolve) => {
      const timer = setTimeout(() => resolve(false), this.#heardAt + timeoutMs - performance.now());
      this.#wake = () => {
        clearTimeout(timer);
        resolve(true);
      };
    });
  }
}

/** Transcribes all recordings, also those that were unfinished when the service last ended. */
export class Transcribers {
  readonly #options: TranscriberOptions;
  readonly #running = new Map<string, Transcriber>();
  /** Recordings of past sessions are worked off one after the other. */
  readonly #late = new Slots(1);

  constructor(options: TranscriberOptions) {
    this.#options = options;
    for (const run of options.transcripts.unrecognised()) this.hear(run);
  }

  /** More of the run was recorded. */
  hear(run: Run): void {
    const running = this.#running.get(run.run);
    if (running) return running.wake();
    const transcriber = new Transcriber(run, this.#options);
    this.#running.set(run.run, transcriber);
    const transcribe = () => transcriber.run();
    void (transcriber.isRecording ? transcribe() : this.#late.run(transcribe)).then(() => this.#running.delete(run.run));
  }

  /** A session may have ended. */
  wake(): void {
    for (const transcriber of this.#running.values()) transcriber.wake();
  }
}

interface Turn {
  readonly source: CaptureChannel;
  readonly words: Utterance;
  readonly startMs: number;
  readonly endMs: number;
  /** Who has said most of what was said between two times of the session. */
  readonly nameIn: (span: { readonly startMs: number; readonly endMs: number }) => string;
}

interface Part extends Sound {
  /** When the recogniser began to hear it, on its own clock. */
  readonly startMs: number;
}

/** Translates the recogniser's clock into places and times of the recording. */
class HeardSound {
  #parts: Part[] = [];
  #lengthMs = 0;

  add(sound: Sound): void {
    this.#parts.push({ ...sound, startMs: this.#lengthMs });
    this.#lengthMs += sound.pcm.length / BYTES_PER_MS;
  }

  isFollowedBy({ time }: Sound): boolean {
    return Math.abs(time - this.#find(this.#lengthMs).time) < GAP_MS;
  }

  at(heardMs: number): Place {
    const { number, offset } = this.#find(heardMs);
    return { number, offset };
  }

  /** What each side of the call has said, in turn, by the session's time. */
  place(utterance: Utterance, { started_at }: Session): Turn[] {
    const since = (heardMs: number) => Math.max(0, Math.round(this.#find(heardMs).time - started_at * 1000));
    const sides = sidesOf(utterance.map(({ startMs, endMs }) => ({ lengthMs: endMs - startMs, loudness: this.#loudness(startMs, endMs) })));
    const turns = sides.flatMap((source, begin) => (source === sides[begin - 1] ? [] : [{ source, begin }]));
    const notes = this.#parts.flatMap(({ speakers }) => speakers);
    const begun = started_at * 1000;
    return turns.map(({ source, begin }, turn) => {
      const own = utterance.slice(begin, turns[turn + 1]?.begin);
      const words = own.map((word) => ({ ...word, startMs: since(word.startMs), endMs: since(word.endMs) }));
      return {
        source,
        words,
        startMs: words[0]?.startMs ?? 0,
        endMs: words.at(-1)?.endMs ?? 0,
        nameIn: ({ startMs, endMs }) => nameDuring({ from: begun + startMs, to: begun + endMs }, source, notes),
      };
    });
  }

  forgetBefore(heardMs: number): void {
    const first = this.#parts.findLastIndex(({ startMs }) => startMs <= heardMs);
    this.#parts = this.#parts.slice(Math.max(0, first));
  }

  #find(heardMs: number): Place & { readonly time: number } {
    const part = this.#parts.findLast(({ startMs }) => startMs <= heardMs) ?? this.#parts[0];
    if (!part) throw new Error('Nothing was heard yet');
    const { number, offset, time, startMs, pcm } = part;
    // Whole samples have two bytes.
    const bytes = Math.min(pcm.length, Math.max(0, 2 * Math.round(((heardMs - startMs) * BYTES_PER_MS) / 2)));
    return { number, offset: offset + bytes, time: time + bytes / BYTES_PER_MS };
  }

  /** How loud both channels were, by the time in which they were so. */
  #loudness(fromMs: number, toMs: number): Record<CaptureChannel, number> {
    const loudness = { microphone: 0, systemAudio: 0 };
    for (const { startMs, loudness: bytes } of this.#parts) {
      const notes = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
      const first = Math.max(0, Math.floor((fromMs - startMs) / NOTE_MS));
      for (let note = first; (note + 1) * LOUDNESS_NOTE_BYTES <= notes.byteLength; note++) {
        const begin = startMs + note * NOTE_MS;
        if (begin >= toMs) break;
        const shared = Math.min(toMs, begin + NOTE_MS) - Math.max(fromMs, begin);
        loudness.microphone += shared * notes.getUint16(note * LOUDNESS_NOTE_BYTES, true) ** 2;
        loudness.systemAudio += shared * notes.getUint16(note * LOUDNESS_NOTE_BYTES + 2, true) ** 2;
      }
    }
    return loudness;
  }
}
