import { DictationLine, RecognisedDictation } from '../../common/dictation-line.ts';
import { Status } from '../../common/service.ts';
import { StatusError } from '../../common/service-host.ts';
import { DictationIssueCode } from '../../common/services/dictation.ts';
import type { ServiceContext } from '../context.ts';
import { type Heard, textOf } from '../recogniser/heard.ts';
import type { Hearing } from '../recogniser/hearing.ts';

const {
  DICTATION_ISSUE_CODE_OK: OK,
  DICTATION_ISSUE_CODE_RECOGNIZER_UNAVAILABLE: UNAVAILABLE,
  DICTATION_ISSUE_CODE_RECOGNITION_FAILED: FAILED,
} = DictationIssueCode;

/** One dictation that is being recognised. Nothing of it is stored. */
class Dictation {
  readonly #hearing: Hearing;
  readonly #tell: (news: Partial<RecognisedDictation>) => void;
  #committedText = '';

  constructor(hearing: Hearing, tell: (news: Partial<RecognisedDictation>) => void) {
    this.#hearing = hearing;
    this.#tell = tell;
  }

  /** Sound may come faster than it is recognised: it waits in the recogniser. */
  hear(pcm: Uint8Array, isLast: boolean): void {
    if (pcm.length > 0) this.#follow(this.#hearing.hear(pcm));
    if (isLast) this.#follow(this.#hearing.finish(), OK);
  }

  end(issueCode: number, message = ''): void {
    this.#tell({ committedText: this.#committedText, issueCode, message });
  }

  async #follow(answer: Promise<Heard>, issueCode = 0): Promise<void> {
    try {
      const { utterances, draft: partialText } = await answer;
      this.#committedText = [this.#committedText, ...utterances.map(textOf)].filter(Boolean).join(' ');
      this.#tell({ committedText: this.#committedText, partialText, issueCode });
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
