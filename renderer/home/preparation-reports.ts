import { ANALYTICS_EVENTS, trackEvent } from '../analytics/analytics.ts';

/** Reports that the user has a meeting prepared, and reads what was prepared. Meetings are told apart by a hash only. */

export interface MeetingPrepContext {
  /** The page from which it was opened. */
  readonly entry: string;
  readonly documentId?: string | undefined;
  readonly occurrenceKey: string;
  /** In milliseconds, like all times here. */
  readonly startsAt?: number;
  readonly endsAt?: number;
  readonly openedAt: number;
}

const MEETING_ID_BYTES = 8;

export async function meetingPrepMeetingId(occurrenceKey: string | undefined): Promise<string | undefined> {
  if (!occurrenceKey) return undefined;
  try {
    const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(occurrenceKey));
    return [...new Uint8Array(digest, 0, MEETING_ID_BYTES)].map((byte) => byte.toString(16).padStart(2, '0')).join('');
  } catch {
    return undefined;
  }
}

function timingAt(instant: number, { startsAt, endsAt }: MeetingPrepContext) {
  const secondsTo = (time: number | undefined) => (time === undefined ? undefined : Math.round((time - instant) / 1000));
  const phase = endsAt !== undefined && instant >= endsAt ? 'after' : startsAt !== undefined && (instant < startsAt ? 'before' : 'during');
  return {
    ...(phase && { meeting_phase: phase }),
    ...{ seconds_to_meeting_start: secondsTo(startsAt), seconds_to_meeting_end: secondsTo(endsAt) },
  };
}

/** The last opening of each document that hasn't been seen since. */
const pendingViews = new Map<string, MeetingPrepContext>();
const reportedViews = new WeakSet<MeetingPrepContext>();

export const pendingMeetingPrepView = (documentId: string): MeetingPrepContext | undefined => pendingViews.get(documentId);

export async function trackMeetingPrepOpened(action: 'prepare' | 'view_document', context: MeetingPrepContext): Promise<void> {
  const { entry, documentId, occurrenceKey, openedAt } = context;
  if (action === 'view_document' && documentId) pendingViews.set(documentId, context);
  const timing = timingAt(openedAt, context);
  const meetingId = await meetingPrepMeetingId(occurrenceKey);
  trackEvent(ANALYTICS_EVENTS.MEETING_PREP_OPENED, {
    ...{ action, entry },
    ...(documentId && { document_id: documentId }),
    ...(meetingId && { meeting_id: meetingId }),
    ...timing,
  });
}

export async function trackPrepDocumentViewed(documentId: string, context: MeetingPrepContext, renderedAt = Date.now()): Promise<void> {
  if (reportedViews.has(context)) return;
  reportedViews.add(context);
  if (pendingViews.get(documentId) === context) pendingViews.delete(documentId);
  const { entry, occurrenceKey, openedAt } = context;
  const meetingId = await meetingPrepMeetingId(occurrenceKey);
  trackEvent(ANALYTICS_EVENTS.PREP_DOCUMENT_VIEWED, {
    ...{ document_id: documentId, entry },
    ...(meetingId && { meeting_id: meetingId }),
    ...timingAt(renderedAt, context),
    load_duration_ms: Math.max(0, renderedAt - openedAt),
  });
}
