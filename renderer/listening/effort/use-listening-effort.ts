import { useCallback, useEffect, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { CapturePhase } from '../../../common/capture.ts';
import type { EffortState, ListeningControl } from '../../../common/listening.ts';
import { useStore } from '../../store.ts';
import { EffortChoices } from './effort-choices.ts';
import { type ListeningEffortContent, mapListeningEffortContent } from './effort-content.ts';

export interface ListeningEffortOptions {
  /** The page is open. */
  open: boolean;
  sessionActive: boolean;
  /** Nothing while the page doesn't know it. */
  activeListeningId: string | undefined;
  phase: CapturePhase;
  controlKind: ListeningControl;
}

/** What the effort control is drawn from. */
export interface ActionBarEffort {
  /** Nothing until it is known. */
  content: ListeningEffortContent | undefined;
  disabled: boolean;
  onSelectLevel: (index: number) => void;
  onSelectModel: (modelId: string) => void;
}

type Scope = Pick<ListeningEffortOptions, 'sessionActive' | 'activeListeningId'>;

/** Whether what is known belongs to the session that the page shows. */
function isAligned({ ready, listeningId }: EffortState, { sessionActive, activeListeningId }: Scope): boolean {
  if (!ready) return false;
  if (!sessionActive) return listeningId === '';
  return activeListeningId === undefined ? listeningId !== '' : listeningId === activeListeningId;
}

/** How much the assistant does in the session, and how the user changes it. Without an effort record there is nothing to choose. */
export function useListeningEffort({ open, phase, controlKind, ...scope }: ListeningEffortOptions) {
  const { t } = useTranslation();
  const [choices] = useState(() => new EffortChoices());
  const { state, effort, syncNonce } = useStore(choices);
  useEffect(() => (open ? choices.follow() : undefined), [choices, open]);

  const content = useMemo(() => (effort ? mapListeningEffortContent(effort, syncNonce, t) : undefined), [effort, syncNonce, t]);
  const aligned = isAligned(state, scope);
  const ready = aligned && phase !== 'starting' && controlKind !== 'busy';
  const isHidden = !window.zelu?.listening?.subscribeEffort || (state.unavailable && !effort) || (ready && !content);

  const target = scope.sessionActive ? (scope.activeListeningId ?? state.listeningId) : '';
  const levels = state.effort?.levels;
  const onSelectLevel = useCallback(
    (index: number) => {
      const level = levels?.[index]?.id;
      if (level) choices.choose({ level }, target);
    },
    [choices, levels, target],
  );
  const onSelectModel = useCallback((model: string) => model && choices.choose({ model }, target), [choices, target]);

  const actionBarEffort: ActionBarEffort | undefined = isHidden ? undefined : { content, disabled: !ready, onSelectLevel, onSelectModel };
  return { actionBarEffort, effectiveLevel: aligned ? effort?.effectiveLevel : undefined };
}
