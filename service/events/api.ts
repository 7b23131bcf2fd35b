import { array, object, optional } from 'valibot';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import { EventFeed, FeedItem, FeedItemKind } from '../../common/event-feed.ts';
import { AgentEvent, PushEvent } from '../../common/services/events/events.ts';
import type { SendEvent } from '../answers.ts';
import type { BrokerEvent } from '../broker.ts';
import type { ServiceContext } from '../context.ts';
import type { SignedIn } from '../http.ts';
import { optionalInteger, text } from '../input.ts';
import { BANNER_SECONDS } from './banners.ts';

const {
  FEED_ITEM_KIND_OPENED: OPENED,
  FEED_ITEM_KIND_EVENT: EVENT,
  FEED_ITEM_KIND_PUSH: PUSH,
  FEED_ITEM_KIND_CLOSED: CLOSED,
} = FeedItemKind;

const SESSION_CHECK_MS = 1000;

const isPush = ({ module }: BrokerEvent) => module === 'push';

const toContent = ({ case: $case, objectId, payload, seq, time }: BrokerEvent) =>
  ({ header: { seq, at: time, objectId, originDeviceId: '' }, kind: { $case, [$case]: payload } }) as never;
const toPush = (event: BrokerEvent) => PushEvent.create(toContent(event));
const toAgentEvent = (event: BrokerEvent) =>
  AgentEvent.create({ module: { $case: event.module, [event.module]: toContent(event) } as never });

function toItem(event: BrokerEvent): FeedItem {
  const [kind, message] = isPush(event) ? [PUSH, PushEvent.encode(toPush(event))] : [EVENT, AgentEvent.encode(toAgentEvent(event))];
  return { kind, seq: event.seq, content: message.finish() };
}

/** Makes an event unreadable for whoever decodes it, while the module that it belongs to can still be told. */
const garble = (item: FeedItem): FeedItem => ({ ...item, content: item.content.fill(0xff, 4) });

/** Follows what happens to an account until the session ends, which it may do in many ways, also by running out. */
function followSession(
  { broker, identity: { sessions } }: ServiceContext,
  { account, session }: SignedIn,
  onEvent: (event: BrokerEvent) => unknown,
  onEnd: () => void,
): Disposer {
  const stop = () => {
    unsubscribe();
    clearInterval(timer);
  };
  const isOpen = () => {
    if (sessions.isOpen(session)) return true;
    stop();
    onEnd();
    return false;
  };
  const unsubscribe = broker.subscribe(account, (event) => {
    if (isOpen()) onEvent(event);
  });
  const timer = setInterval(isOpen, SESSION_CHECK_MS);
  return stop;
}

/** The feed of the native runtimes. */
function feed(context: ServiceContext): void {
  const { control, native, identity } = context;
  native.add(EventFeed, {
    echo: (_, { accessToken }) => {
      identity.sessions.check(accessToken);
      return {};
    },
    follow: (_, emit, { accessToken }) => {
      const tell = (event: BrokerEvent) => emit(control.take('garbleEvent') ? garble(toItem(event)) : toItem(event));
      const stop = followSession(context, identity.sessions.check(accessToken), tell, () => emit(FeedItem.create({ kind: CLOSED })));
      emit(FeedItem.create({ kind: OPENED }));
      return stop;
    },
  });
}

const StreamRequest = object({ since: optionalInteger, modules: optional(array(text), []), replay_limit: optionalInteger });

const REPLAY_LIMIT = 500;

/** The same events over HTTP. A client that names the last event it has gets the missed ones first. */
function stream(context: ServiceContext): void {
  const { agent, api, broker } = context;
  const open = new Set<() => void>();
  agent.on('POST /agent-s/events', StreamRequest, ({ body: { since, modules, replay_limit = REPLAY_LIMIT }, ...signedIn }) => ({
    follow: (send: SendEvent, end: () => void) => {
      const isWanted = ({ module }: BrokerEvent) => modules.length === 0 || modules.includes(module);
      const tell = (event: BrokerEvent) => {
        if (isPush(event)) send({ seq: event.seq, ...toPush(event) }, 'push');
        else send({ seq: event.seq, ...toAgentEvent(event) });
      };
      const missed = since ? broker.recent(signedIn.account).filter((event) => event.seq > since && isWanted(event)) : [];
      for (const event of missed.slice(Math.max(0, missed.length - replay_limit))) tell(event);
      const stop = followSession(context, signedIn, (event) => isWanted(event) && tell(event), end);
      open.add(end);
      return () => {
        open.delete(end);
        stop();
      };
    },
  }));
  api.onPrivate('POST /control/cut-event-streams', () => {
    for (const end of open) end();
  });
}

/** Tells each signed-in device what happens to its account, for as long as its session lasts. */
export function events(context: ServiceContext): void {
  const { api, broker } = context;
  feed(context);
  stream(context);
  api
    .onPrivate('POST /control/banner', ({ body: { account, ...banner } }) => {
      const expiresAt = Math.ceil(Date.now() / 1000) + BANNER_SECONDS;
      broker.emit(Number(account), 'push', 'banner', '', { expiresAt, ...banner });
    })
    .onPrivate('POST /control/todo-burst', ({ body: { account, count } }) => {
      broker.commit(() => {
        for (let each = 0; each < Number(count); each++) broker.emit(Number(account), 'todo', 'updated', String(each));
      });
    });
}
