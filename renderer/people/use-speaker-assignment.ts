import { useCallback, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { UNKNOWN_SPEAKER } from '../../common/speakers.ts';
import { currentUser } from '../store.ts';
import type { RecapTranscriptRow } from '../transcript/transcript-rows.ts';
import { notify } from '../ui/notices/notify.ts';
import { useLatest } from '../use-latest.ts';
import type { AssignPersonPanelProps } from './assign-person-panel.tsx';
import {
  assignSpeaker,
  idempotencyKeyFor,
  type PendingWrite,
  recoverSpeakerAssignmentConflict,
  type SpeakerWrite,
  unassignSpeaker,
} from './assign-speaker.ts';
import { type AssignMatch, assignMatchToTarget, assignTargetMatchId, labelMatchId, searchAssignMatches } from './speaker-targets.ts';

/** Whoever names one speaker after the other is told about the last. */
const NOTICE = { id: 'speaker-name' };

/** The speaker whose name is being chosen. */
export interface SpeakerSubject {
  readonly asrLabel: string;
  /** Only for somebody unknown, whose paragraphs are named one by one. */
  readonly segmentId?: string;
  /** The person's name, or an empty text while none is known. */
  readonly displayName: string;
  readonly labelId?: string;
  /** What the meeting's program calls them, as long as no person is known. */
  readonly meetingName?: string;
}

/** The speaker of a paragraph; nobody where the user can't say who that is. */
export function speakerSubjectOf(row: RecapTranscriptRow): SpeakerSubject | undefined {
  const { speakerId, segmentId, speakerLabelId, speakerLabel, meetingName, canAssign } = row;
  if (!speakerId || !canAssign) return undefined;
  return {
    asrLabel: speakerId,
    segmentId: speakerId === UNKNOWN_SPEAKER ? segmentId : undefined,
    displayName: speakerLabelId ? speakerLabel : '',
    labelId: speakerLabelId,
    meetingName,
  };
}

export interface SpeakerAssignmentOptions {
  readonly chatId: number | null;
  /** Hears of each name that was given here, or that another window gave meanwhile. */
  readonly onAssigned: (asrLabel: string, labelId: string, displayName: string) => void;
}

export interface SpeakerAssignment {
  readonly openForSpeaker: (subject: SpeakerSubject) => void;
  /** For the press on the name of a paragraph. */
  readonly openForRow: (row: RecapTranscriptRow) => void;
  /** For the page's `AssignPersonPanel`. */
  readonly panelProps: AssignPersonPanelProps;
}

/** Unknown speakers are told apart by their paragraphs. */
const speakerScope = (chatId: number, { asrLabel, segmentId = '' }: SpeakerSubject) => JSON.stringify([chatId, asrLabel, segmentId]);

/** What the page does for one chat. */
interface Flow {
  readonly chatId: number | null;
  /** The newest choice for each speaker that isn't settled. */
  readonly pending: Map<string, PendingWrite>;
  readonly subject?: SpeakerSubject;
  readonly busy: boolean;
}

const newFlow = (chatId: number | null): Flow => ({ chatId, pending: new Map(), busy: false });

/** How a write ended. Once it is settled the panel closes; else the same choice can be tried again. */
interface Outcome {
  readonly isSettled: boolean;
  readonly tell: () => void;
}

/** Lets the user say who the speakers of a listening chat are. */
export function useSpeakerAssignment({ chatId, onAssigned }: SpeakerAssignmentOptions): SpeakerAssignment {
  const { t } = useTranslation();
  const [flow, setFlow] = useState(() => newFlow(chatId));
  if (flow.chatId !== chatId) setFlow(newFlow(chatId));
  const latestFlow = useLatest(flow);
  const { subject, pending, busy } = flow;

  const openForSpeaker = useCallback((subject: SpeakerSubject) => {
    if (subject.asrLabel !== UNKNOWN_SPEAKER || subject.segmentId) setFlow((flow) => ({ ...flow, subject }));
  }, []);
  const openForRow = useCallback(
    (row: RecapTranscriptRow) => {
      const subject = speakerSubjectOf(row);
      if (subject) openForSpeaker(subject);
    },
    [openForSpeaker],
  );

  /** What comes of it says and does nothing any more when the page shows another chat, or has another user, by then. */
  const write = async (action: string, choice: (scope: string) => string, run: (speaker: SpeakerWrite) => Promise<Outcome>) => {
    if (!subject || chatId === null) return;
    const { asrLabel, segmentId } = subject;
    const scope = speakerScope(chatId, subject);
    const idempotency_key = idempotencyKeyFor(pending, scope, choice(scope), `${action}:${chatId}:${asrLabel}`);
    const change = (changes: Partial<Flow>) => setFlow((flow) => (flow.pending === pending ? { ...flow, ...changes } : flow));
    change({ busy: true });
    const speaker = { chat_id: chatId, asr_label: asrLabel, ...(segmentId && { segment_id: segmentId }), idempotency_key };
    const isSameUser = currentUser();
    const { isSettled, tell } = await run(speaker);
    if (isSettled) pending.delete(scope);
    if (!isSameUser() || latestFlow.current.pending !== pending) return;
    tell();
    change({ busy: false, ...(isSettled && { subject: undefined }) });
  };

  const onSelect = (match: AssignMatch) => {
    const target = assignMatchToTarget(match);
    return write(
      'people-assign',
      (scope) => `${scope}:${assignTargetMatchId(target)}`,
      async (speaker) => {
        const { chat_id, asr_label, segment_id } = speaker;
        try {
          const { label_id, display_name } = await assignSpeaker({ ...speaker, target });
          const tell = () => {
            onAssigned(asr_label, label_id, display_name || match.displayName);
            notify.success(t('listening.peopleCard.assigned'), NOTICE);
          };
          return { isSettled: true, tell };
        } catch (error) {
          const conflict = segment_id ? null : await recoverSpeakerAssignmentConflict(error, chat_id, asr_label);
          if (!conflict) return { isSettled: false, tell: () => notify.error(t('listening.peopleCard.assignFailed'), NOTICE) };
          const { authoritativeBinding: binding } = conflict;
          const tell = () => {
            if (binding) onAssigned(asr_label, binding.labelId, binding.displayName ?? subject?.displayName ?? '');
            notify.error(t('listening.assignPerson.conflict'), NOTICE);
          };
          return { isSettled: true, tell };
        }
      },
    );
  };

  const onUnassign = () =>
    write(
      'people-unassign',
      (scope) => `${scope}:unassign`,
      async (speaker) => {
        try {
          await unassignSpeaker(speaker);
          return { isSettled: true, tell: () => notify.success(t('listening.assignPerson.unassigned'), NOTICE) };
        } catch {
          return { isSettled: false, tell: () => notify.error(t('listening.assignPerson.unassignFailed'), NOTICE) };
        }
      },
    );

  const meetingName = subject?.meetingName?.trim() || undefined;
  const labelId = subject?.labelId;
  const panelProps: AssignPersonPanelProps = {
    open: subject !== undefined,
    busy,
    onClose: () => setFlow((flow) => (flow.busy ? flow : { ...flow, subject: undefined })),
    onSearch: searchAssignMatches,
    onSelect,
    selectedId: labelId && labelMatchId(labelId),
    selectedLabelId: labelId,
    selectedName: labelId ? subject?.displayName : meetingName,
    suggestedName: subject?.displayName,
    onUnassign: labelId || meetingName ? onUnassign : undefined,
  };
  return { openForSpeaker, openForRow, panelProps };
}
