import { Generation } from '../../common/concurrency/generation.ts';
import { i18n } from '../../common/i18n/i18n.ts';
import { zeluServerSdk } from '../../common/server/runtime.ts';
import { Store } from '../store.ts';
import { notify } from '../ui/notices/notify.ts';
import { dictatedText, joinDictation } from './dictated-text.ts';
import { cancelStart, type RealtimeAsrSession, startRealtimeAsr } from './realtime-asr.ts';
import { voiceErrorDescription } from './voice-errors.ts';

/** The text that is dictated into. */
export interface DictatedDraft {
  readonly draft: string;
  readonly onDraftChange: (draft: string) => void;
}

export interface DictationProgress {
  readonly status: 'idle' | 'starting' | 'recording' | 'stopping';
  /** How loud it is just now, from 0 to 1. */
  readonly level: number;
}

const IDLE: DictationProgress = { status: 'idle', level: 0 };

/** The terms of the user's dictionary. Without them, a name can lose its capital. */
async function loadTerms(): Promise<readonly string[]> {
  try {
    return (await zeluServerSdk.dictionary.list({}, { timeoutMs: 10_000 })).items.map(({ term }) => term);
  } catch {
    return [];
  }
}

/** Dictation into one draft. `current` answers the draft as it is now. */
export class DraftDictation extends Store<DictationProgress> {
  readonly #current: () => DictatedDraft;
  readonly #attempts = new Generation();
  #session: RealtimeAsrSession | undefined;
  /** The draft as it was when the dictation began. */
  #before = '';
  /** The draft as it is on the screen, and what is about to take its place. */
  #written: string[] = [];

  constructor(current: () => DictatedDraft) {
    super(IDLE);
    this.#current = current;
  }

  readonly start = async (): Promise<void> => {
    if (this.getSnapshot().status !== 'idle') return;
    const isCurrent = this.#attempts.next();
    const before = this.#current().draft;
    this.#before = before;
    this.#written = [before];
    this.#update({ status: 'starting' });
    let terms: readonly string[] = [];
    loadTerms().then((loaded) => (terms = loaded));
    const fail = (error: unknown) => {
      if (!isCurrent()) return;
      notify.error(i18n.t('chat.voice.failed'), { id: 'voice-input', description: voiceErrorDescription(error) });
      this.#settle();
    };
    try {
      const session = await startRealtimeAsr({
        // Always from the whole text, so that a guess which was taken back leaves no trace.
        onTranscript: (transcript) => this.#write(joinDictation(before, dictatedText(transcript), terms)),
        onLevel: (level) => this.#update({ level }),
        onError: fail,
      });
      if (!isCurrent()) return session.cancel();
      this.#session = session;
      this.#update({ status: 'recording' });
    } catch (error) {
      fail(error);
    }
  };

  /** Keeps what was dictated, and waits for the last words. */
  readonly confirm = async (): Promise<void> => {
    const session = this.#session;
    if (!session || this.getSnapshot().status !== 'recording') return;
    this.#update({ status: 'stopping' });
    await session.stop();
    if (this.#session === session) this.#settle();
  };

  /** Puts the draft back as it was. */
  readonly cancel = (): void => {
    if (this.getSnapshot().status === 'idle') return;
    this.leave();
    this.#current().onDraftChange(this.#before);
  };

  /** The draft has changed. What wasn't written here is another draft, such as that of the next chat, and no word may come into it. */
  readonly follow = (draft: string): void => {
    if (this.getSnapshot().status === 'idle') return;
    const index = this.#written.indexOf(draft);
    if (index < 0) this.leave();
    else this.#written = this.#written.slice(index);
  };

  /** The draft is no longer on the screen, and stays as it is. */
  readonly leave = (): void => {
    this.#attempts.next();
    if (this.#session) this.#session.cancel();
    else if (this.getSnapshot().status === 'starting') cancelStart();
    this.#settle();
  };

  #write(draft: string): void {
    this.#written.push(draft);
    this.#current().onDraftChange(draft);
  }

  #update(changes: Partial<DictationProgress>): void {
    this.set({ ...this.getSnapshot(), ...changes });
  }

  #settle(): void {
    this.#session = undefined;
    this.set(IDLE);
  }
}
