import { useEffect } from 'react';
import { ScreenStack } from '../ui/transitions/screen-stack.tsx';
import { holdUnaskedRestart } from '../workspace/unsaved-edits.ts';
import { CodeStepPane } from './code-step-pane.tsx';
import { EmailStepPane } from './email-step-pane.tsx';
import { LOGIN_HORIZON } from './horizon/horizon-look.ts';
import { OnboardingHorizon } from './horizon/onboarding-horizon.tsx';
import { LandingStepPane } from './landing-step-pane.tsx';
import styles from './login-view.module.css';
import { ProviderStepPane } from './provider-step-pane.tsx';
import { OnboardingWindowHeader } from './step-chrome.tsx';
import { type EntryScreen, useEntryNavigation } from './use-entry-navigation.ts';
import { type LoginFlow, useLoginFlow } from './use-login-flow.ts';

/** What the window's back button does on the present step; the first step has none. */
function backAction({ step, showLanding, emailPane, codePane, providerPane }: LoginFlow) {
  switch (step) {
    case 'landing':
      return {};
    case 'email':
      return { onBack: showLanding, backDisabled: emailPane.busy };
    case 'code':
      return { onBack: codePane.onBack, backDisabled: codePane.busy };
    case 'provider':
      return { onBack: providerPane.onStartOver, backDisabled: providerPane.restarting };
  }
}

/** The screens that the main window shows while nobody is signed in. */
export function LoginView({ onSignedIn }: { onSignedIn: () => void }) {
  const flow = useLoginFlow({ onSignedIn });
  const { entries, currentKey, transition } = useEntryNavigation(flow.step);
  const { emailPane, codePane, providerPane, showEmail } = flow;
  const isUnderWay = flow.step !== 'landing';
  useEffect(() => (isUnderWay ? holdUnaskedRestart() : undefined), [isUnderWay]);

  const renderScreen = ({ page }: EntryScreen, active: boolean) => {
    switch (page) {
      case 'landing':
        return <LandingStepPane {...emailPane} onEmail={showEmail} />;
      case 'email':
        return <EmailStepPane {...emailPane} active={active} />;
      case 'code':
        return <CodeStepPane {...codePane} active={active} />;
      case 'provider':
        return <ProviderStepPane {...providerPane} />;
    }
  };

  return (
    // The painting stands on light paper, so these screens are light in both themes.
    <main className={styles.view} data-shell-part="login-view" data-step={flow.step} data-zelu-theme="light">
      <OnboardingHorizon look={LOGIN_HORIZON} />
      <ScreenStack className={styles.stack} entries={entries} currentKey={currentKey} transition={transition} renderScreen={renderScreen} />
      <OnboardingWindowHeader {...backAction(flow)} />
    </main>
  );
}
