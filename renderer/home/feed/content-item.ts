import type {
  HomeDeliveryItem,
  HomeFeedItem,
  HomeInsightItem,
  HomeMeetingItem,
  HomeMeetingPhase,
  HomeNextStep,
  HomePreviewGroup,
  HomeRecapReference,
} from '../../../common/home-feed.ts';
import { i18n } from '../../../common/i18n/i18n.ts';
import type { ShareRequest } from '../../../common/share-links.ts';
import { insightTypeLabel } from '../../insights/insight-types.ts';
import { validListeningChatId } from '../../listening/sidebar-control-model.ts';
import { formatRelativeTime } from '../../ui/relative-time.ts';
import type { HomeCardAttachment, HomeFeedCard, HomeFeedContent, HomePreviewSection, HomeRoutineMetadata } from '../records.ts';
import { artifactContent, homeImageUrl, routineFace } from './artifact-content.ts';
import { hasStarted, isHomeMeetingListening, presentHomeMeetingHeader } from './meeting-header.ts';
import { forYouMarkdownText } from './plain-text.ts';

/** What one item of the feed looks like, and what can be done with it. */

export function contentItem(
  item: HomeFeedItem,
  metadata: HomeRoutineMetadata,
  locale: string,
  now: number,
  timezone: string,
): HomeFeedCard {
  const time = formatRelativeTime(item.display_at, locale, now);
  const base = baseCard(item, time);
  switch (item.kind) {
    case 'routine_delivery':
    case 'task_result':
      return deliveryCard(item, base, metadata, time);
    case 'insight':
      return insightCard(item, base);
    case 'meeting':
    case 'listening':
      return meetingCard(item, base, metadata, { time, locale, now, timezone });
    default:
      return base;
  }
}

function baseCard({ item_id, title, can_remove, chat }: HomeFeedItem, time: string): HomeFeedCard {
  return {
    id: item_id,
    kind: 'taskResult',
    avatar: { kind: 'symbol', symbol: 'task' },
    header: { caption: time, title, tag: null, meta: null, body: null, source: null, cover: null },
    content: null,
    attachment: null,
    isRemovable: can_remove,
    canMarkAllRead: false,
    actions: { buttons: [], chatLabel: chat ? i18n.t('forYou.feed.chat') : null, shareLabel: null },
  };
}

const joined = (...parts: readonly string[]): string => parts.filter(Boolean).join(' · ');

const shareLabel = (item: HomeFeedItem): string | null => (homeShareRequest(item) ? i18n.t('common.share') : null);

// Results

function deliveryCard(item: HomeDeliveryItem, base: HomeFeedCard, metadata: HomeRoutineMetadata, time: string): HomeFeedCard {
  const { delivery, primary_artifact, artifact_count, unread_delivery_count } = item;
  const card: HomeFeedCard = {
    ...base,
    header: { ...base.header, caption: joined(i18n.t('forYou.feed.task'), time), body: plainSummary(item) },
    content: primary_artifact && artifactContent(primary_artifact, artifact_count, metadata),
    actions: { ...base.actions, shareLabel: shareLabel(item) },
  };
  if (delivery.kind !== 'routine_delivery') return card;
  const routine = metadata.routines.get(delivery.routine_id);
  return {
    ...card,
    kind: 'routineOutput',
    avatar: { kind: 'routine', unreadCount: null, ...routineFace(routine?.icon_url, routine?.icon) },
    header: { ...card.header, caption: joined(routine?.name || i18n.t('forYou.feed.routine'), time) },
    canMarkAllRead: Boolean(unread_delivery_count),
  };
}

const summaries = new WeakMap<HomeDeliveryItem, string | null>();

/** Cards are presented anew every minute, but a result can be a long text. */
function plainSummary(item: HomeDeliveryItem): string | null {
  const known = summaries.get(item);
  if (known !== undefined) return known;
  const text = forYouMarkdownText(item.summary ?? '') || null;
  summaries.set(item, text);
  return text;
}

// Insights

/** What kind it is and how long it takes to read. */
export function insightCaption(type: string, seconds: number | null | undefined): string {
  return joined(insightTypeLabel(type), seconds ? i18n.t('forYou.feed.readMinutes', { count: Math.ceil(seconds / 60) }) : '');
}

function insightCard(item: HomeInsightItem, base: HomeFeedCard): HomeFeedCard {
  const { insight_type, reading_seconds, summary, cover_url } = item;
  return {
    ...base,
    kind: 'insight',
    avatar: { kind: 'symbol', symbol: 'insight' },
    header: {
      ...base.header,
      caption: insightCaption(insight_type, reading_seconds),
      body: summary,
      cover: cover_url ? { imageUrl: homeImageUrl(cover_url) } : null,
    },
    actions: { ...base.actions, shareLabel: shareLabel(item) },
  };
}

// Meetings and what was heard

const MEETING_ENDED_PHASES: readonly HomeMeetingPhase[] = ['segment_ready', 'recap_ready', 'recap_processing', 'recap_failed'];

interface Moment {
  readonly time: string;
  readonly locale: string;
  readonly now: number;
  readonly timezone: string;
}

function meetingCard(item: HomeMeetingItem, base: HomeFeedCard, metadata: HomeRoutineMetadata, moment: Moment): HomeFeedCard {
  const { time, locale, now, timezone } = moment;
  const { avatar, header } = presentHomeMeetingHeader(item, locale, now, timezone);
  const isMeeting = item.kind === 'meeting';
  // Before a meeting has ended, its time is told already.
  const tellsTime = !isMeeting || MEETING_ENDED_PHASES.includes(item.phase);
  return {
    ...base,
    kind: isMeeting ? 'meeting' : 'listeningRecap',
    avatar,
    header: {
      ...base.header,
      ...header,
      title: item.title || i18n.t('common.untitled'),
      caption: tellsTime ? joined(header.caption, time) : header.caption,
    },
    opens: Boolean(item.detail) || isHomeMeetingListening(item),
    content: meetingContent(item),
    attachment: routineAttachment(item, metadata),
    actions: { ...base.actions, buttons: meetingButtons(item, now), shareLabel: shareLabel(item) },
  };
}

function meetingContent(item: HomeMeetingItem): HomeFeedContent | null {
  if (item.phase === 'recap_processing') return { kind: 'generating', title: i18n.t('forYou.calendar.recapping') };
  if (item.phase === 'recap_failed') return { kind: 'failure', message: i18n.t('forYou.feed.generationFailed') };
  return meetingPreview(item);
}

function meetingButtons(item: HomeMeetingItem, now: number): HomeFeedCard['actions']['buttons'] {
  const canPrepare = !isHomeMeetingListening(item) && !hasStarted(item, now);
  return (item.commands ?? []).flatMap(({ kind }) => {
    if (kind === 'prepare_meeting' && canPrepare) return { kind: 'prepWithZelu', title: i18n.t('forYou.feed.prepare') } as const;
    return kind === 'retry_recap' ? ({ kind: 'retry', title: i18n.t('forYou.feed.retry') } as const) : [];
  });
}

function routineAttachment({ routine_outputs, more_count }: HomeMeetingItem, { routines }: HomeRoutineMetadata): HomeCardAttachment | null {
  if (routine_outputs.length === 0) return null;
  return {
    routines: routine_outputs.map(({ routine_id, title, icon_url }) => {
      const { name, icon } = routines.get(routine_id) ?? {};
      return { id: routine_id, title, ...(name && { name }), ...routineFace(icon_url, icon) };
    }),
    moreTitle: more_count ? i18n.t('forYou.feed.more', { count: more_count }) : null,
  };
}

// Previews

export function meetingPreview(item: HomeMeetingItem): Extract<HomeFeedContent, { kind: 'preview' }> | null {
  const sections = homePreviewSections(item.preview);
  return sections.length > 0 ? { kind: 'preview', sections, linkTitle: i18n.t(previewLinkKey(item)) } : null;
}

function previewLinkKey({ kind, phase, prep_resource }: HomeMeetingItem) {
  if (kind === 'meeting' && prep_resource && (phase === 'upcoming' || phase === 'happening_now')) return 'forYou.feed.viewPrep';
  return phase === 'listening' || phase === 'segment_ready' ? 'forYou.feed.viewSegmentRecap' : 'forYou.feed.viewRecap';
}

/** So many lines of text has a preview, however many groups they are in. Next steps come on top. */
const LINE_LIMIT = 3;

export function homePreviewSections(groups: readonly HomePreviewGroup[]): readonly HomePreviewSection[] {
  let room = LINE_LIMIT;
  return groups.flatMap(({ kind, heading, text = '', items = [] }, group) => {
    const subtitle = heading?.trim() || null;
    const actions = kind === 'next_steps' ? items.flatMap((step, index) => nextStep(step, `${group}:${index}`)) : [];
    if (actions.length > 0) return { subtitle, lines: [], actions };
    const lines = text
      .split(/\r?\n/)
      .map((line) => line.trim())
      .filter(Boolean)
      .slice(0, room);
    room -= lines.length;
    return lines.length > 0 ? { subtitle, lines, actions, ...(kind === 'summary' && { plain: true }) } : [];
  });
}

function nextStep({ label, action }: HomeNextStep, id: string) {
  const title = typeof label === 'string' ? label.trim() : '';
  return title ? { id, title, isEnabled: Boolean(action) } : [];
}

/** The next step that a press on a preview means. */
export function homePreviewAction(groups: readonly HomePreviewGroup[], actionId: string): HomeNextStep | null {
  const [group, index] = actionId.split(':').map((part) => (part ? Number(part) : Number.NaN));
  if (!Number.isInteger(group) || !Number.isInteger(index)) return null;
  const found = groups[Number(group)];
  return (found?.kind === 'next_steps' && found.items?.[Number(index)]) || null;
}

// Sharing

export const homeRecapChatId = ({ recording }: Pick<HomeRecapReference, 'recording'>): number | null =>
  validListeningChatId(recording.listening_chat_id) ?? null;

export function homeShareRequest(item: HomeFeedItem): ShareRequest | null {
  switch (item.kind) {
    case 'insight':
      return item.insight_id ? { type: 'insight', insight_id: item.insight_id } : null;
    case 'routine_delivery':
    case 'task_result': {
      const { kind, target } = item.primary_artifact ?? {};
      const resource_id = (kind === 'file' || kind === 'image') && target?.kind === 'resource' && target.resource_id.trim();
      return resource_id ? { type: 'resource', resource_id } : null;
    }
    case 'meeting':
    case 'listening':
      return recapShareRequest(item);
    default:
      return null;
  }
}

function recapShareRequest({ phase, recap }: HomeMeetingItem): ShareRequest | null {
  const { recap_id } = recap ?? {};
  const canShare = phase === 'recap_ready' || (phase === 'segment_ready' && recap_id);
  const chat_id = recap && canShare ? homeRecapChatId(recap) : null;
  return chat_id ? { type: 'listening_recap', chat_id, ...(recap_id && { recap_id }) } : null;
}
