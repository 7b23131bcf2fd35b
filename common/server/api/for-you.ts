import type { AgendaDay, AgendaDayRequest, CalendarSync } from '../../calendar/agenda.ts';
import type { CalendarMonth, CalendarMonthRequest, HomeCalendarDay, HomeCalendarRequest } from '../../calendar/home-calendar.ts';
import type { DesktopHome, DesktopHomeRequest } from '../../desktop-home.ts';
import type {
  HomeConfirmRequest,
  HomeConfirmResult,
  HomeDeliveryAnswer,
  HomeDeliveryRequest,
  HomeFeedActionRequest,
  HomeFeedActionResult,
  HomeFeedCheck,
  HomeFeedReadRequest,
  HomeFeedSnapshot,
  HomeObservation,
  HomeRecapAnswer,
  HomeRecording,
  HomeRoutineArtifacts,
  HomeRoutineArtifactsRequest,
} from '../../home-feed.ts';
import type { InsightDetail, InsightDetailRequest, InsightList, InsightListRequest } from '../../insights.ts';
import { answer, area, args, fields, optionalRequest, post, request } from '../area.ts';

/** A recap on the home page, with the recording that it is about. */
export interface HomeRecap {
  readonly recording: HomeRecording;
  readonly recap_id?: string | null;
  readonly display_revision?: string | number;
}

/** Recordings of the namespace "listening" go by their own id, all others by their chat. */
const recordingFields = ({ recording: { namespace, listening_id, listening_chat_id }, recap_id }: HomeRecap) => ({
  ...(namespace === 'listening' ? { listening_id } : { chat_id: listening_chat_id }),
  recap_id,
});

/** The home page, its calendar and the insights, on the agent server. */
export class ForYouApi extends area({
  homeRecap: post(
    '/agent/chat-listening-artifact',
    args(1, (recap: HomeRecap) => ({ ...recordingFields(recap), expected_display_revision: recap.display_revision })),
    answer<HomeRecapAnswer>,
  ),
  homeRecapViewed: post('/agent/chat-listening-recap-viewed', fields<[recap: object]>('recap')),
  homeRetryRecap: post('/agent/chat-listening-recap-retry', args(1, recordingFields)),
  homeFeed: post(
    '/agent/for-you-home-feed',
    request<HomeFeedReadRequest & { readonly timezone?: string }>(),
    answer<HomeFeedSnapshot | HomeFeedCheck>,
  ),
  homeFeedAction: post('/agent/for-you-home-feed-action', request<HomeFeedActionRequest>(), answer<HomeFeedActionResult>),
  homeConfirmRoutine: post('/agent/for-you-home-confirm-routine', request<HomeConfirmRequest>(), answer<HomeConfirmResult>),
  homeRoutineArtifacts: post('/agent/for-you-home-routine-artifacts', request<HomeRoutineArtifactsRequest>(), answer<HomeRoutineArtifacts>),
  homeDelivery: post('/agent/for-you-home-delivery', request<HomeDeliveryRequest>(), answer<HomeDeliveryAnswer>),
  homeCalendar: post('/agent/for-you-home-calendar', request<HomeCalendarRequest>(), answer<HomeCalendarDay>),
  homeObservations: post('/agent/for-you-home-feed-observations', fields<[rows: readonly HomeObservation[]]>('rows')),
  home: post('/agent/for-you-home', optionalRequest()),
  desktopHome: post('/agent/for-you-home-desktop', optionalRequest<DesktopHomeRequest>(), answer<DesktopHome>),
  agendaDay: post('/agent/for-you-agenda-day', request<AgendaDayRequest>(), answer<AgendaDay>),
  retryCalendarSync: post(
    '/agent/for-you-home-desktop-action',
    args(0, () => ({ action: 'retry_calendar_sync' })),
    answer<CalendarSync>,
  ),
  calendar: post('/agent/for-you-calendar', request<CalendarMonthRequest>(), answer<CalendarMonth>),
  dailyBriefing: post('/agent/daily-briefing', optionalRequest()),
  displayAction: post('/agent/for-you-display-action', request({ surface: 'top_stack', item_type: 'task' })),
  insightDetail: post('/agent/insight-detail', request<InsightDetailRequest>(), answer<InsightDetail>),
  insightList: post('/agent/insight-list', optionalRequest<InsightListRequest>(), answer<InsightList>),
  insightRun: post('/agent/insight-run', optionalRequest()),
  insightRunStatus: post('/agent/insight-run-status', fields<[runId: string | number]>('run_id')),
}) {}
