import { useState } from 'react';
import { EntryBackdrop } from '../sign-in/step-chrome.tsx';
import type { Presence } from '../ui/transitions/presence.ts';
import { ScreenStack } from '../ui/transitions/screen-stack.tsx';
import { OnboardingConversation } from './conversation.tsx';
import styles from './onboarding-flow.module.css';
import { PermissionsOnboardingPage, PermissionsOnboardingRoute } from './permissions-page.tsx';
import type { OnboardingModel } from './use-onboarding-flow.ts';

/** The talk is one screen, from the name to the routines. */
const screenOf = ({ phase }: OnboardingModel) => (phase === 'permissions' || phase === 'local-permissions' ? phase : 'conversation');

export interface OnboardingFlowProps {
  model: OnboardingModel;
  presence: Pick<Presence, 'state' | 'onTransitionEnd'>;
}

/** What a new user sees before the workspace. */
export function OnboardingFlow({ model, presence }: OnboardingFlowProps) {
  const [shown, setShown] = useState({ model, key: 0 });
  // The last screen stays until all has faded out.
  if (model !== shown.model && model.phase !== 'done')
    setShown({ model, key: shown.key + (screenOf(model) === screenOf(shown.model) ? 0 : 1) });

  const isLeaving = presence.state === 'leaving';
  return (
    <main
      className={styles.flow}
      data-shell-part="onboarding"
      data-phase={model.phase}
      data-leaving={isLeaving || undefined}
      inert={isLeaving}
      onTransitionEnd={presence.onTransitionEnd}
    >
      <EntryBackdrop variant="onboarding" />
      <ScreenStack
        className={styles.stack}
        entries={[shown]}
        currentKey={shown.key}
        transition="push"
        renderScreen={({ model }) => <OnboardingStep model={model} />}
      />
    </main>
  );
}

function OnboardingStep({ model }: { model: OnboardingModel }) {
  const { phase, actions, busy, localPermissions } = model;
  switch (phase) {
    case 'permissions':
      return actions && <PermissionsOnboardingRoute busy={busy} onComplete={actions.completePermissions} />;
    case 'local-permissions':
      return <PermissionsOnboardingPage onboarding={localPermissions} disabled={busy} />;
    default:
      return <OnboardingConversation model={model} />;
  }
}
