import { type ReactNode, useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { OnboardingRoutineRecommendations } from '../../common/services/onboarding.ts';
import { loadMarkdownRenderer } from '../content/markdown/markdown.tsx';
import { WorkingDots } from '../ui/controls/working-dots.tsx';
import { AnswerButton, AnswerField } from './answer-controls.tsx';
import { ConnectorCard } from './connector-card.tsx';
import { hasConnected, offeredConnectors } from './connector-choice.ts';
import styles from './conversation.module.css';
import { answerText, type RoleAnswer, roleOf } from './role-answer.ts';
import { RoleQuestion } from './role-question.tsx';
import { RoutineCards } from './routine-cards.tsx';
import { toggleRoutine } from './routine-choice.ts';
import { AssistantMessage, MessageText, Notice, Talk, UserReply } from './talk.tsx';
import { useConnectorOnboarding } from './use-connector-onboarding.ts';
import type { OnboardingModel } from './use-onboarding-flow.ts';

/** From the name to the routines: one talk, in which everything said before stays. */
export function OnboardingConversation({ model }: { model: OnboardingModel }) {
  const { t } = useTranslation();
  const { phase, actions, busy, error, professions, recommendationStatus, submittedName, displayName, submittedProfession } = model;
  const [answer, setAnswer] = useState<RoleAnswer>({ typed: '' });
  const routines = useRoutineChoice(model.recommendations);

  const asksForApps = phase === 'connectors';
  const hasAskedForApps = asksForApps || professions !== null;
  const apps = useConnectorOnboarding(phase === 'greeting' || hasAskedForApps);
  const isAppConnected = hasConnected(offeredConnectors(apps.bundles, apps.connectors));
  const isFinding = phase === 'recommendations' && recommendationStatus === 'loading';

  useEffect(() => void loadMarkdownRenderer(), []);
  // The greeting asks nothing, so the first question follows at once.
  useEffect(() => {
    if (phase === 'greeting') actions?.showConnectors();
  }, [phase, actions]);

  const nextLabel = error ? t('common.retry') : t('onboarding.action.next');
  const role = professions && roleOf(answer, professions);
  const submitRole = () => role && actions?.submitRole(role);

  function footer(): readonly [key: string, content: ReactNode] {
    switch (phase) {
      case 'name':
        // A reply that couldn't be sent waits for the retry.
        if (submittedName !== null && !busy) break;
        return [
          phase,
          <AnswerField
            key={phase}
            label={t('onboarding.name.label')}
            value={submittedName === null ? model.name : ''}
            canSend={model.name.trim() !== ''}
            busy={busy}
            onChange={(text) => actions?.changeName(text)}
            onSubmit={() => actions?.submitName()}
          />,
        ];
      case 'connectors':
        if (!isAppConnected && !busy) break;
        return [phase, <AnswerButton key={phase} label={nextLabel} busy={busy} onClick={() => actions?.askForRole()} />];
      case 'identity':
        if (professions?.allowCustomInput)
          return [
            phase,
            <AnswerField
              key={phase}
              label={t('onboarding.identity.other')}
              value={answerText(answer)}
              canSend={role !== undefined}
              busy={busy}
              onChange={(typed) => setAnswer({ typed })}
              onSubmit={submitRole}
            />,
          ];
        return [phase, <AnswerButton key={phase} label={nextLabel} busy={busy} disabled={!role} onClick={submitRole} />];
      case 'recommendations':
        if (recommendationStatus === 'failed')
          return [
            'open',
            <AnswerButton key="open" label={t('onboarding.routines.open')} busy={busy} onClick={() => actions?.openZelu()} />,
          ];
        if (recommendationStatus === 'ready')
          return [
            phase,
            <AnswerButton
              key={phase}
              label={model.submissionStarted && error ? t('common.retry') : t('onboarding.chat.finish')}
              busy={busy}
              disabled={routines.chosen.length === 0}
              onClick={() => actions?.submitRoutines(routines.chosen)}
            />,
          ];
    }
    return ['none', null];
  }

  function retry(): (() => void) | undefined {
    if (phase === 'name' && submittedName !== null) return actions?.submitName;
    if (phase === 'recommendations' && recommendationStatus === 'failed') return actions?.retryRecommendations;
    return undefined;
  }

  const [footerKey, footerContent] = footer();
  return (
    // A failure is a stage of its own, so that it scrolls into view also for a user who has scrolled back.
    <Talk stage={error ? `${phase}-failed` : phase} holdsStill={isFinding} footerKey={footerKey} footer={footerContent}>
      <AssistantMessage past={submittedName !== null}>
        <h1>{t('onboarding.name.title')}</h1>
      </AssistantMessage>
      {submittedName !== null && <UserReply past={displayName !== null}>{submittedName}</UserReply>}
      {displayName !== null && (
        <AssistantMessage past={professions !== null || isAppConnected}>
          <h2>{t('onboarding.greeting.title', { name: displayName })}</h2>
          <MessageText text={t('onboarding.chat.introduction')} />
        </AssistantMessage>
      )}
      {hasAskedForApps && (
        <AssistantMessage showLogo={false} past={!asksForApps}>
          <MessageText text={t('onboarding.chat.connectorPrompt')} />
          <ConnectorCard onboarding={apps} busy={busy} readOnly={!asksForApps} />
        </AssistantMessage>
      )}
      {professions && (
        <AssistantMessage past={submittedProfession !== null}>
          <RoleQuestion
            {...{ professions, answer }}
            disabled={busy}
            open={phase === 'identity'}
            onAnswer={setAnswer}
            onSubmit={submitRole}
          />
        </AssistantMessage>
      )}
      {submittedProfession !== null && <UserReply past={!isFinding}>{submittedProfession}</UserReply>}
      {isFinding && (
        <AssistantMessage>
          <p role="status" className={styles.finding}>
            <WorkingDots />
            {t('onboarding.chat.findingRoutines')}
          </p>
        </AssistantMessage>
      )}
      {phase === 'recommendations' && recommendationStatus === 'ready' && model.recommendations && (
        <AssistantMessage>
          {model.recommendations.text && <MessageText text={model.recommendations.text} />}
          <RoutineCards
            routines={model.recommendations.routines}
            chosen={routines.chosen}
            disabled={busy || model.submissionStarted}
            onToggle={routines.toggle}
          />
        </AssistantMessage>
      )}
      {error && <Notice text={error} onRetry={busy ? undefined : retry()} />}
    </Talk>
  );
}

/** The first routine of an offer is chosen until the user says otherwise. */
function useRoutineChoice(recommendations: OnboardingRoutineRecommendations | null) {
  const offered = recommendations?.routines.map(({ routineId }) => routineId) ?? [];
  const [choice, setChoice] = useState<{ of: typeof recommendations; ids: readonly string[] }>({ of: null, ids: [] });
  const chosen = choice.of === recommendations ? choice.ids : offered.slice(0, 1);
  const toggle = (routineId: string) => setChoice({ of: recommendations, ids: toggleRoutine(offered, chosen, routineId) });
  return { chosen, toggle };
}
