import * as v from 'valibot';
import { Paced } from '../../common/concurrency/paced.ts';
import type { HomeConfirmResult } from '../../common/home-feed.ts';
import type { ServiceContext } from '../context.ts';
import { ApiFailure } from '../http.ts';
import { optionalText, requiredText, text } from '../input.ts';
import { ActionRequest, HomeActions, tellPages } from './actions.ts';
import { agendaDay } from './agenda.ts';
import { routineArtifacts } from './artifacts.ts';
import { Delivery, findDelivery } from './content.ts';
import { readDelivery } from './delivery.ts';
import { desktopHome } from './desktop-home.ts';
import { HomeDismissals } from './dismissals.ts';
import { HomeFeed } from './home-feed.ts';
import { HomeObservations, Observations } from './observations.ts';
import { HomeSnapshots } from './snapshots.ts';
import { ConfirmRequest, turnOn } from './suggestions.ts';

const Filter = { filter: v.optional(text, 'all'), routine_id: optionalText, timezone: optionalText };
const FeedRequest = v.variant('mode', [
  v.object({ mode: v.literal('check'), presented_snapshot_id: requiredText, ...Filter }),
  v.object({ mode: v.literal('snapshot'), cursor: optionalText, ...Filter }),
]);
const DeliveryRequest = v.object({
  delivery: Delivery,
  anchor: v.optional(
    v.variant('kind', [v.object({ kind: v.literal('body') }), v.object({ kind: v.literal('artifact'), artifact_id: text })]),
  ),
});

const DesktopRequest = v.object({ timezone: v.optional(text, '') });
const DayRequest = v.object({ date: v.pipe(text, v.isoDate('"%s" is no date')), timezone: text });
const SyncRequest = v.object({ action: v.literal('retry_calendar_sync') });
const ArtifactsRequest = v.object({ routine_id: requiredText, cursor: optionalText });

const GONE = 40903;
const FORBIDDEN = 40300;
/** The reason is what pages go by. */
const gone = (reason: 'snapshot_expired' | 'stale_target') => new ApiFailure(GONE, 'this has changed meanwhile', { data: { reason } });

/** Pages then show the home page without the feed. */
const withoutFeed = () => new ApiFailure(FORBIDDEN, 'this account has no feed', { data: { reason: 'feature_disabled' } });

/** Beside what pages follow by themselves, the feed shows files, to-dos and the names of chats, and nothing of deleted ones. */
const SHOWN: Readonly<Record<string, readonly string[]>> = {
  resource: ['created', 'updated', 'deleted'],
  todo: ['updated', 'completed', 'uncompleted', 'deleted'],
  chat: ['renamed', 'deleted'],
};
const PAUSE_MS = 1000;

/** The home page: what was prepared for the user. */
export function home(context: ServiceContext): void {
  const { agent, api, broker, calendar, calendarFiles, identity, store } = context;
  const snapshots = new HomeSnapshots(store);
  const dismissals = new HomeDismissals(store);
  const feed = new HomeFeed(context, snapshots, dismissals);
  const actions = new HomeActions(context, feed, dismissals);
  const observations = new HomeObservations(snapshots);

  agent
    .on('POST /agent/for-you-home-feed', FeedRequest, ({ account, body }) => {
      if (context.control.get<number[]>('withoutHomeFeed')?.includes(account)) throw withoutFeed();
      const scope = { account, routine: body.filter === 'routine' ? body.routine_id : undefined, zone: body.timezone };
      if (body.mode === 'check') return feed.check(scope, body.presented_snapshot_id);
      if (!body.cursor) return feed.read(scope);
      const page = feed.readOn(account, body.cursor);
      if (!page) throw gone('snapshot_expired');
      return page;
    })
    .on('POST /agent/for-you-home-feed-action', ActionRequest, ({ account, body }) => actions.act(account, body))
    .on('POST /agent/for-you-home-delivery', DeliveryRequest, async ({ account, body: { delivery, anchor } }) => {
      const content = findDelivery(account, delivery, context);
      if (!content) throw gone('stale_target');
      return readDelivery(account, content, anchor, context);
    });
  agent.on('POST /agent/for-you-home-confirm-routine', ConfirmRequest, async ({ account, body }): Promise<HomeConfirmResult> => {
    if (!snapshots.find(account, body.target_snapshot_id)) throw gone('snapshot_expired');
    const turnedOn = turnOn(account, body.suggestion_id, context);
    if (!turnedOn) throw gone('stale_target');
    return { ...turnedOn, ...(await feed.patch(account, body.presented_snapshot_id)) };
  });
  agent
    .on('POST /agent/for-you-home-routine-artifacts', ArtifactsRequest, ({ account, body: { routine_id, cursor } }) =>
      routineArtifacts(account, routine_id, cursor, context),
    )
    .on('POST /agent/for-you-home-feed-observations', Observations, ({ account, body: { rows } }) => observations.add(account, rows));
  agent
    .on('POST /agent/for-you-home-desktop', DesktopRequest, ({ account, body: { timezone } }) =>
      desktopHome(account, timezone, context, (item) => dismissals.has(account, item)),
    )
    .on('POST /agent/for-you-agenda-day', DayRequest, ({ account, body: { date, timezone } }) =>
      agendaDay(account, date, timezone, context),
    )
    .on('POST /agent/for-you-home-desktop-action', SyncRequest, async ({ account }) => {
      await calendarFiles.readAgain(account);
      return { failed: calendar.unreadable(account) };
    });
  api.onPrivate('GET /control/home-observations', () => observations.last);
  api.onPrivate('POST /control/expire-home', () => snapshots.expire(Date.now()));

  const tellings = new Map<number, Paced>();
  broker.onEvent(({ account, module, case: $case }) => {
    if (!SHOWN[module]?.includes($case) || !broker.isFollowed(account)) return;
    const telling =
      tellings.get(account) ?? new Paced(() => store.open && snapshots.isShown(account) && tellPages(account, context), PAUSE_MS);
    tellings.set(account, telling);
    telling.request();
  });
  identity.accounts.forgetAlso((account) => {
    tellings.get(account)?.cancel();
    tellings.delete(account);
    observations.forget(account);
  });
}
