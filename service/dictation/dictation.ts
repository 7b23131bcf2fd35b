import { SingleFlight } from '../../common/concurrency/single-flight.ts';
import { DictationLine, RecognisedDictation } from '../../common/dictation-line.ts';
import { Status } from '../../common/service.ts';
import { StatusError } from '../../common/service-host.ts';
import { DictationIssueCode } from '../../common/services/dictation.ts';
import type { ServiceContext } from '../context.ts';
import { textOf } from '../recogniser/heard.ts';
import type { Hearing } from '../recogniser/hearing.ts';

const {
  DICTATION_ISSUE_CODE_OK: OK,
  DICTATION_ISSUE_CODE_RECOGNIZER_UNAVAILABLE: UNAVAILABLE,
  DICTATION_ISSUE_CODE_RECOGNITION_FAILED: FAILED,
} = DictationIssueCode;

/** One dictation that is being recognised. Nothing of it is stored. */
export class Dictation {
  readonly #hearing: Pick<Hearing, 'hear' | 'finish'>;
  readonly #tell: (news: Partial<RecognisedDictation>) => void;
  readonly #work = new SingleFlight<void>();
  /** What has come while the recogniser was busy. It is heard at once: drafts of what is long said would only keep the user waiting. */
  #sound: Uint8Array[] = [];
  #isWhole = false;
  #committedText = '';

  constructor(hearing: Pick<Hearing, 'hear' | 'finish'>, tell: (news: Partial<RecognisedDictation>) => void) {
    this.#hearing = hearing;
    this.#tell = tell;
  }

  hear(pcm: Uint8Array, isLast: boolean): void {
    this.#sound.push(pcm);
    this.#isWhole ||= isLast;
    void this.#work.run(() => this.#recognise());
  }

  end(issueCode: number, message = ''): void {
    this.#tell({ committedText: this.#committedText, issueCode, message });
  }

  async #recognise(): Promise<void> {
    try {
      while (this.#sound.length > 0) {
        const isEnd = this.#isWhole;
        const pcm = Buffer.concat(this.#sound.splice(0));
        const { utterances, draft: partialText } = await (isEnd ? this.#hearing.finish(pcm) : this.#hearing.hear(pcm));
        this.#committedText = [this.#committedText, ...utterances.map(textOf)].filter(Boolean).join(' ');
        this.#tell({ committedText: this.#committedText, partialText, issueCode: isEnd ? OK : 0 });
      }
    } catch (failure) {
      this.end(FAILED, (failure as Error).message);
    }
  }
}

/** Recognises what devices dictate. */
export function dictation({ native, api, identity, recogniser, control, accountOf }: ServiceContext): void {
  const running = new Map<string, Dictation>();
  const keyOf = (account: number, session: string) => `${account}:${session}`;

  native.add(DictationLine, {
    recognise({ session }, emit, { accessToken }, end) {
      const account = accountOf(accessToken);
      const key = keyOf(account, session);
      const tellOwner = identity.sessions.whileOpen(accessToken, emit, end);
      const tell = (news: Partial<RecognisedDictation>) => {
        if (!running.has(key)) return;
        tellOwner(RecognisedDictation.create(news));
        if (news.issueCode) end();
      };
      const refuse = (issueCode: number, message: string) => {
        emit(RecognisedDictation.create({ issueCode, message }));
        end();
        return () => {};
      };
      const refusal = control.take<number>('refuseDictation');
      if (refusal !== undefined) return refuse(refusal, 'refused by the control interface');
      if (!recogniser.isAvailable) return refuse(UNAVAILABLE, 'there is no recogniser');
      const hearing = recogniser.open(account, { isForZelu: true });
      running.set(key, new Dictation(hearing, tell));
      tell({});
      return () => {
        running.delete(key);
        hearing.close();
      };
    },
    hear({ session, pcm, isLast }, { accessToken }) {
      const dictation = running.get(keyOf(accountOf(accessToken), session));
      if (!dictation) throw new StatusError(Status.INVALID_ARGUMENTS);
      dictation.hear(pcm, isLast);
      return {};
    },
  });

  /** Ends all running dictations with the issue. */
  api.onPrivate('POST /control/dictation', ({ body: { issueCode } }) => {
    for (const dictation of running.values()) dictation.end(Number(issueCode), 'ended by the control interface');
  });
}
