import { Listeners } from '../../common/concurrency/listeners.ts';
import { ListeningLine, OpenListening } from '../../common/listening-line.ts';
import { createLogger } from '../../common/logger.ts';
import { Status } from '../../common/service.ts';
import { StatusError } from '../../common/service-host.ts';
import { Listening } from '../../common/services/listening.ts';
import type { ServiceContext } from '../context.ts';
import type { Caller } from '../gateway.ts';
import { readWhole } from '../language/talk/spoken-sentences.ts';
import { describeClock } from '../language/wall-clock.ts';
import { listeningEffort } from './effort.ts';
import { dropOldSound } from './old-sound.ts';
import { OwnerLinks } from './owner-links.ts';
import { Recollections } from './recollections.ts';
import { type Device, type Session, toOpenListening } from './sessions.ts';
import { Sounds } from './sounds.ts';
import { Transcribers } from './transcriber.ts';
import type { NewSpeech } from './transcripts.ts';

const logger = createLogger('service');

/** A device that has more than this to deliver is catching up. */
const BACKLOG_SEGMENTS = 2;
const SEGMENT_SECONDS = 3;

const textOf = (value: unknown) => (typeof value === 'string' ? value.slice(0, 200) : '');

const deviceOf = ({ clientInfo: { deviceId, deviceType, deviceName } }: Caller): Device => ({
  id: textOf(deviceId),
  type: textOf(deviceType),
  name: textOf(deviceName),
});

/** When the session began, as its user would write it. */
function titleOf({ clientInfo: { language, timezone } }: Caller): string {
  const format = (locale?: string, timeZone?: string) => new Intl.DateTimeFormat(locale, { dateStyle: 'medium', timeZone }).format();
  const date = () => {
    try {
      return format(textOf(language) || 'en', textOf(timezone) || undefined);
    } catch {
      return format('en');
    }
  };
  return `${date()}, ${describeClock(Date.now() / 1000, textOf(timezone))}`;
}

/** Takes the recordings of all devices, and tells each device how its account's session stands. */
export function listening(context: ServiceContext): void {
  const {
    store,
    broker,
    chats,
    native,
    api,
    identity,
    listenings,
    efforts,
    reader,
    recogniser,
    transcripts,
    contributions,
    routines,
    accountOf,
  } = context;
  const { sessions: signedIn } = identity;
  const links = new OwnerLinks(listenings);
  const sounds = new Sounds(store);
  const transcribers = new Transcribers({
    sessions: listenings,
    links,
    sounds,
    transcripts,
    recogniser,
    reader,
    languages: context.languages,
  });
  const recollections = new Recollections(context);
  void dropOldSound(context);
  const deletions = new Listeners<[account: number]>((failure) => logger.error('A device could not be told of a deletion:', failure));
  identity.accounts.forgetAlso((account) => deletions.emit(account));
  listenings.onChange(() => transcribers.wake());
  efforts.onChange((account) => contributions.review(account));
  transcripts.onSaid(({ id, account }, speech) => {
    const session = listenings.find(account, { listeningId: id });
    if (session) recollections.hear(session, speech);
  });
  chats.clearAlso(({ account, id }) => listenings.deleteOfChat(account, id));

  /** What was meant for one account must not reach the next one that signs in on that device. */
  const check = (account: number, { accessToken }: Caller) => {
    if (accountOf(accessToken) !== account) throw new StatusError(Status.INVALID_ARGUMENTS);
  };

  /** What nobody records any more has ended with its last sound, which can be long ago. */
  const close = (session: Session) => listenings.close(session, false, links.isRecorded(session) ? undefined : session.heard_at);

  const answerOf = (session: Session | undefined) => ({ ...toOpenListening(session), lacksRecogniser: !recogniser.isAvailable });

  native.add(ListeningLine, {
    follow: ({ account, run }, emit, caller) => {
      check(account, caller);
      const { session: signIn } = signedIn.check(caller.accessToken);
      const disconnect = links.connect(account, deviceOf(caller).id, run);
      const own = run ? listenings.ofRun(account, run) : undefined;
      if (own?.run === run) listenings.reopen(own);
      const tell = () => emit(answerOf(listenings.open(account)));
      tell();
      const forget = listenings.onChange((changed) => {
        // A device that was signed out from elsewhere learns nothing more.
        if (changed === account && signedIn.isOpen(signIn)) tell();
      });
      const stopWaiting = deletions.add((deleted) => deleted === account && emit(OpenListening.create({ isAccountDeleted: true })));
      return () => {
        stopWaiting();
        forget();
        disconnect();
      };
    },
    begin: ({ account, run, endedRuns, proactiveVariant, meetingOccurrenceId }, caller) => {
      check(account, caller);
      if (!run) throw new StatusError(Status.INVALID_ARGUMENTS);
      const open = listenings.open(account);
      if (open && (endedRuns.includes(open.run) || links.isOver(open))) close(open);
      const start = {
        account,
        run,
        device: deviceOf(caller),
        title: titleOf(caller),
        proactiveVariant,
        meetingOccurrenceId,
        timeZone: textOf(caller.clientInfo.timezone),
      };
      const session = broker.commit(() => {
        const begun = listenings.begin(start);
        routines.enableForListening(account);
        efforts.begin(begun);
        return begun;
      });
      links.wait(account);
      // The last session may have ended in the middle of a sentence.
      transcripts.tell(account, [], '');
      return answerOf(session);
    },
    store: (part, caller) => {
      check(part.account, caller);
      const held = listenings.store(part);
      links.wait(part.account);
      const open = listenings.open(part.account);
      const { waiting } = part;
      if (open?.run === part.run)
        listenings.setLinkStage(open, waiting > BACKLOG_SEGMENTS ? 'syncing' : 'online', waiting * SEGMENT_SECONDS);
      if (held === undefined) return { isWanted: false, held: 0 };
      transcribers.hear({ run: part.run, account: part.account });
      return { isWanted: true, held };
    },
    end: ({ account, run, isCancelled }, caller) => {
      check(account, caller);
      if (isCancelled) {
        listenings.cancel(account, run);
        return {};
      }
      const open = listenings.open(account);
      if (open && (!run || open.run === run)) close(open);
      return {};
    },
  });

  native.add(Listening, {
    ...listeningEffort(context),
    subscribeTranscript: (_, emit, { accessToken }, end) =>
      transcripts.follow(accountOf(accessToken), signedIn.whileOpen(accessToken, emit, end)),
  });

  api
    .onPrivate('POST /control/recording', ({ body: { account, listening } }) =>
      sounds.of(Number(account), Number(listening)).map(({ time, pcm }) => ({ startedAt: time, pcm: Buffer.from(pcm).toString('base64') })),
    )
    .onPrivate('POST /control/utterances', async ({ body: { account, utterances } }) => {
      const speech = await readWhole(utterances as readonly NewSpeech[], reader);
      const session = listenings.open(Number(account));
      if (session) transcripts.add(session, speech);
      return { isTaken: session !== undefined };
    })
    .onPrivate('POST /control/draft', ({ body: { account, words } }) => transcripts.tell(Number(account), [], String(words)))
    .onPrivate('POST /control/transcript', ({ body: { account, listening } }) => transcripts.of(Number(account), Number(listening)));
}
