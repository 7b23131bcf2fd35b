import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { CardAppearance } from '../content/cards/card-context.ts';
import type { PeopleCardRef } from '../content/cards/model/card-references.ts';
import type { LocalCard } from '../content/cards/model/local-card.ts';
import { currentUser } from '../store.ts';
import { notify } from '../ui/notices/notify.ts';
import { useLatest } from '../use-latest.ts';
import { AssignPersonPanel } from './assign-person-panel.tsx';
import { assignSpeaker, newIdempotencyKey, speakerAssignmentConflictReason } from './assign-speaker.ts';
import { type PeopleCardStatus, PeopleCardView } from './people-card-view.tsx';
import { type SpeakerBinding, type SpeakerBindingState, subscribeSpeakerBindingMutations } from './speaker-bindings.ts';
import { type AssignMatch, type AssignTarget, assignMatchToTarget, assignTargetMatchId, searchAssignMatches } from './speaker-targets.ts';

/** What the server says about the speaker and the session. */
export interface PeopleCardSpeakerState extends SpeakerBindingState {
  /** The session runs, and nothing of this is out of date. */
  readonly canEdit: boolean;
  readonly revalidate: () => Promise<unknown>;
}

export interface PeopleChatCardProps {
  readonly card: Pick<LocalCard, 'cardId'>;
  readonly peopleRef: PeopleCardRef;
  readonly speakerState: PeopleCardSpeakerState;
  readonly appearance?: CardAppearance | undefined;
}

interface Selection {
  readonly displayName: string;
  readonly target: AssignTarget;
}

function proposalOf({ targetKind, labelId, name }: PeopleCardRef): Selection {
  if (targetKind === 'people_self') return { displayName: name, target: { kind: 'self' } };
  return { displayName: name, target: labelId ? { kind: 'label', labelId } : { kind: 'create', displayName: name } };
}

/** What this page has learned of the speaker, as long as the server says nothing newer than `said`. */
interface Learned {
  readonly binding: SpeakerBinding | null;
  readonly said: string;
}

/** The assistant's question who a speaker is. */
export function PeopleChatCard({ card, peopleRef, speakerState, appearance }: PeopleChatCardProps) {
  const { t } = useTranslation();
  const { chatId, asrLabel, proposalId, speakerIndex, quote, description } = peopleRef;
  const { chatStatus, canEdit, revalidate } = speakerState;
  const [selection, setSelection] = useState(() => proposalOf(peopleRef));
  const [isPicking, setPicking] = useState(false);
  const [busy, setBusy] = useState(false);
  const [learned, setLearned] = useState<Learned>();
  /** The key of each choice whose assignment has failed. */
  const keys = useRef(new Map<string, string>());

  const said = JSON.stringify(speakerState.binding);
  if (learned && learned.said !== said) setLearned(undefined);
  const binding = learned ? learned.binding : speakerState.binding;
  const status: PeopleCardStatus = binding ? 'assigned' : chatStatus === 'closed' ? 'expired' : canEdit ? 'editable' : 'unavailable';
  const { target } = selection;
  const displayName = binding?.displayName?.trim() || selection.displayName;
  if (isPicking && !canEdit) setPicking(false);

  const accept = ({ labelId, displayName }: SpeakerBinding) => {
    setLearned({ binding: { labelId, displayName }, said });
    setPicking(false);
    setSelection((selection) => ({ displayName: displayName?.trim() || selection.displayName, target: { kind: 'label', labelId } }));
  };
  const onMutation = useLatest((labelId: string | null, displayName: string | null) =>
    labelId === null ? setLearned({ binding: null, said }) : accept({ labelId, displayName }),
  );
  useEffect(
    () =>
      subscribeSpeakerBindingMutations((mutation) => {
        if (mutation.chatId === chatId && mutation.asrLabel === asrLabel) onMutation.current(mutation.labelId, mutation.displayName);
      }),
    [chatId, asrLabel, onMutation],
  );

  const assign = async () => {
    if (busy || status !== 'editable') return;
    const choice = assignTargetMatchId(target);
    const idempotency_key = keys.current.get(choice) ?? newIdempotencyKey(`people-assign:${chatId}:${asrLabel}`);
    keys.current.set(choice, idempotency_key);
    setBusy(true);
    const isSameUser = currentUser();
    try {
      const speaker = { chat_id: chatId, asr_label: asrLabel, idempotency_key };
      const { label_id, display_name } = await assignSpeaker({ ...speaker, target, proposal_id: proposalId, card_id: card.cardId });
      keys.current.delete(choice);
      accept({ labelId: label_id, displayName: display_name });
      void revalidate().catch(() => {});
      if (isSameUser()) notify.success(t('listening.peopleCard.assigned'));
    } catch (error) {
      const hasChanged = speakerAssignmentConflictReason(error) !== undefined;
      if (hasChanged) {
        keys.current.delete(choice);
        setPicking(false);
        await revalidate().catch(() => {});
      }
      if (isSameUser()) notify.error(t(hasChanged ? 'listening.assignPerson.conflict' : 'listening.peopleCard.assignFailed'));
    }
    setBusy(false);
  };

  const ctaLabel = () => {
    if (status === 'assigned') return displayName;
    if (status === 'expired') return t('listening.peopleCard.expired');
    return t(target.kind === 'create' ? 'listening.peopleCard.createAssignSpeaker' : 'listening.peopleCard.assignSpeaker');
  };
  const badge = binding || target.kind === 'label' ? undefined : target.kind === 'self' ? 'me' : 'new';
  return (
    <>
      <PeopleCardView
        headline={
          speakerIndex
            ? t('listening.peopleCard.whoIsNamedSpeaker', { speaker: t('recap.speaker', { index: speakerIndex }) })
            : t('listening.peopleCard.whoIsSpeaker')
        }
        quote={quote}
        description={description}
        pickerAriaLabel={t('listening.peopleCard.changePerson')}
        selected={{ id: assignTargetMatchId(binding ? { kind: 'label', labelId: binding.labelId } : target), displayName, badge }}
        badgeLabel={(badge) => t(badge === 'new' ? 'listening.peopleCard.badge.new' : 'listening.peopleCard.badge.me')}
        ctaLabel={ctaLabel()}
        busy={busy}
        status={status}
        onOpenPicker={() => setPicking(status === 'editable')}
        onAssign={() => void assign()}
        appearance={appearance}
      />
      <AssignPersonPanel
        open={isPicking && status === 'editable'}
        busy={busy}
        onClose={() => setPicking(false)}
        onSearch={searchAssignMatches}
        onSelect={(match: AssignMatch) => {
          setSelection({ displayName: match.displayName, target: assignMatchToTarget(match) });
          setPicking(false);
        }}
        selectedId={assignTargetMatchId(target)}
        selectedLabelId={target.kind === 'label' ? target.labelId : undefined}
        suggestedName={selection.displayName}
      />
    </>
  );
}
