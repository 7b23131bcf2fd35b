import { EventFeed, FeedItem, FeedItemKind } from '../common/event-feed.ts';
import { AgentEvent, PushEvent } from '../common/services/events/events.ts';
import type { BrokerEvent } from './broker.ts';
import type { ServiceContext } from './context.ts';

const {
  FEED_ITEM_KIND_OPENED: OPENED,
  FEED_ITEM_KIND_EVENT: EVENT,
  FEED_ITEM_KIND_PUSH: PUSH,
  FEED_ITEM_KIND_CLOSED: CLOSED,
} = FeedItemKind;

const SESSION_CHECK_MS = 1000;
/** A banner's life, to the full second. */
const BANNER_SECONDS = 24 * 60 * 60;

function toItem({ module, case: $case, objectId, payload, seq, time }: BrokerEvent): FeedItem {
  const event = { header: { seq, at: time, objectId, originDeviceId: '' }, kind: { $case, [$case]: payload } };
  const [kind, message] =
    module === 'push'
      ? [PUSH, PushEvent.encode(PushEvent.create(event as never))]
      : [EVENT, AgentEvent.encode(AgentEvent.create({ module: { $case: module, [module]: event } as never }))];
  return { kind, seq, content: message.finish() };
}

/** Makes an event unreadable for whoever decodes it, while the module that it belongs to can still be told. */
const garble = (item: FeedItem): FeedItem => ({ ...item, content: item.content.fill(0xff, 4) });

/** Tells each signed-in device what happens to its account, for as long as its session lasts. */
export function events({ broker, control, native, api, identity: { sessions } }: ServiceContext): void {
  native.add(EventFeed, {
    echo: (_, { accessToken }) => {
      sessions.check(accessToken);
      return {};
    },
    follow: (_, emit, { accessToken }) => {
      const { account, session } = sessions.check(accessToken);
      const close = () => {
        stop();
        clearInterval(timer);
      };
      /** A session may end in many ways, also by running out. */
      const isOpen = () => {
        if (sessions.isOpen(session)) return true;
        close();
        emit(FeedItem.create({ kind: CLOSED }));
        return false;
      };
      const stop = broker.subscribe(account, (event) => {
        if (isOpen()) emit(control.take('garbleEvent') ? garble(toItem(event)) : toItem(event));
      });
      const timer = setInterval(isOpen, SESSION_CHECK_MS);
      emit(FeedItem.create({ kind: OPENED }));
      return close;
    },
  });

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
