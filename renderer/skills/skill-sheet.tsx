/*
 * Draws one opened skill from its view. SkillSheetDetail deals with loading, failure and
 * unavailability first, and lays out the article only after that. The header is part of each
 * article, while the other parts leave themselves out when they have nothing to show. Changes go
 * out through the controls and come back as a new view; the only state kept here is how the
 * content is displayed. Without controls the sheet can still be read, but the switch is disabled
 * and the examples are plain text.
 */
import ArrowRight from 'lucide-react/icons/arrow-right';
import CodeXml from 'lucide-react/icons/code-xml';
import Eye from 'lucide-react/icons/eye';
import Quote from 'lucide-react/icons/quote';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Markdown } from '../content/markdown/markdown.tsx';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import { SegmentedControl } from '../ui/controls/segmented-control.tsx';
import { Switch } from '../ui/controls/switch.tsx';
import { dateFormatter } from '../ui/dates.ts';
import { EmptyState, LoadFailedState } from '../ui/messages/state-message.tsx';
import { SkeletonStack } from '../ui/surfaces/skeleton.tsx';
import { stableTextKeys } from '../ui/text-keys.ts';
import { PageTitle } from '../ui/workspace/page-title.tsx';
import { WorkspacePanelActions } from '../ui/workspace/panel-actions.tsx';
import { SkillAvatar } from './skill-avatar.tsx';
import styles from './skill-sheet.module.css';
import type { SkillPrompt, SkillSheetView } from './skill-views.ts';
import type { SkillActionControls } from './use-skill-actions.ts';

type ContentMode = 'preview' | 'source';

export interface SkillSheetDetailProps {
  view: SkillSheetView;
  /**
   * Absent when nothing may be done with the skill, so each use below has to allow for undefined.
   */
  controls?: SkillActionControls;
  onRetry?: () => void;
}

/** An opened skill: what it does, what it is good for, and how it is set. */
export function SkillSheetDetail({ view, controls, onRetry }: SkillSheetDetailProps) {
  const { t } = useTranslation();
  // Declared above the early returns, as hooks must run on every render. The mode lives here and
  // not in ContentModes because it also picks what is drawn below the control: the raw text for
  // 'source', rendered Markdown for 'preview'.
  const [mode, setMode] = useState<ContentMode>('source');
  const { status } = view;
  if (status === 'loading') {
    return (
      <>
        <WorkspacePanelActions hideTitle />
        <SkeletonStack lines={[80, 100, 65]} />
      </>
    );
  }
  if (status === 'error') {
    // The button appears only if the caller can load the sheet again; otherwise no action is
    // passed.
    const action = onRetry && { label: t('common.retry'), onClick: onRetry };
    return (
      <LoadFailedState title={t('memory.skills.activity.error.title')} text={t('memory.skills.activity.error.text')} action={action} />
    );
  }
  if (status === 'unavailable') {
    return <EmptyState title={t('memory.skills.activity.unavailable.title')} text={t('memory.skills.activity.unavailable.text')} />;
  }
  // Capabilities may be missing from the view. The empty default lets the length check and the
  // list below work without a special case.
  const { summary, content, capabilities = [], examplePrompts, learnedBehaviors, performanceSignal } = view;
  // Empty strings and lengths of 0 are falsy, so one filled part is enough to suppress the note.
  // With two example prompts and nothing else the list contains a 2, some() is true and isEmpty is
  // false.
  const isEmpty = ![summary, content, capabilities.length, examplePrompts.length, learnedBehaviors.length, performanceSignal].some(Boolean);
  // A behavior without a source is shown as its text alone, with no separator after it.
  const behaviors = learnedBehaviors.map(({ text, source }) => [text, source].filter(Boolean).join(' · '));
  return (
    <article className={styles.sheet} data-text-selectable="true">
      <SheetHeader view={view} controls={controls} />
      {isEmpty && <p className={styles.empty}>{t('memory.skills.activity.empty')}</p>}
      {summary && <p className={styles.summary}>{summary}</p>}
      <Bullets title={t('memory.skills.activity.capability')} texts={capabilities} />
      <Examples view={view} controls={controls} />
      {content && (
        <Section title={t('memory.skills.detail.content')} trailing={<ContentModes mode={mode} onChange={setMode} />}>
          <div className={styles.content}>{mode === 'source' ? <pre>{content}</pre> : <Markdown text={content} />}</div>
        </Section>
      )}
      <Bullets title={t('memory.skills.activity.learnedBehavior')} texts={behaviors} />
      {performanceSignal && (
        <Section title={t('memory.skills.activity.performance')}>
          <p>{performanceSignal}</p>
        </Section>
      )}
    </article>
  );
}

type ReadySheetProps = Pick<SkillSheetDetailProps, 'view' | 'controls'>;

function SheetHeader({ view, controls }: ReadySheetProps) {
  const { t, i18n } = useTranslation();
  const { skillId, title, activationStatus, actions, createdAt = 0, sourceLabel } = view;
  const isActive = activationStatus === 'active';
  // The switch needs the permission for the direction in which it would move: pause for an active
  // skill, resume for any other. A paused skill that allows only pause therefore keeps a disabled
  // switch.
  const canToggle = controls !== undefined && Boolean(skillId) && (isActive ? actions.pause : actions.resume);
  // createdAt is in seconds and the formatter works in milliseconds, so 86400 becomes 86400000. A
  // missing or zero time makes this false, and the filter below then drops it from the line.
  const date = createdAt > 0 && dateFormatter(i18n.language, { month: '2-digit', day: '2-digit' }).format(createdAt * 1000);
  const meta = [date && t('sidekick.detail.createdOn', { date }), sourceLabel].filter(Boolean);
  const toggle = (on: boolean) => {
    // Narrows both values for the calls that follow; the disabled switch already covers the same
    // cases for the user.
    if (!controls || !skillId) return;
    // The argument is the state that is wanted, not the present one.
    if (on) controls.onResumeSkill(skillId);
    else controls.onPauseSkill(skillId);
  };
  // The switch takes its position from the view and not from local state, so it shows the new
  // setting only when a changed view arrives. Saving is passed separately from disabled, which
  // keeps a running change distinct from a missing permission.
  return (
    <header className={styles.header} data-skill-paused={!isActive || undefined}>
      <SkillAvatar skill={view} size={48} />
      <div className={styles.identity}>
        <h1>
          <PageTitle>{title}</PageTitle>
        </h1>
        {meta.length > 0 && <p>{meta.join(' · ')}</p>}
      </div>
      <Switch
        label={t('memory.skills.detail.enabled')}
        checked={isActive}
        disabled={!canToggle}
        saving={controls?.saving ?? false}
        onChange={toggle}
      />
    </header>
  );
}

function Examples({ view: { skillId, actions, examplePrompts }, controls }: ReadySheetProps) {
  const { t } = useTranslation();
  // Leaves out the heading too, so no empty section remains.
  if (examplePrompts.length === 0) return null;
  // Exists only with controls, an id and the permission to use the skill. Whether it exists
  // decides below between a button and plain text for each example. It hands over the text of the
  // prompt along with the id.
  const use = controls && skillId && actions.use ? ({ text }: SkillPrompt) => controls.onUseSkill(skillId, text) : undefined;
  return (
    <Section title={t('memory.skills.detail.examples')}>
      <ul className={styles.examples}>
        {examplePrompts.map((prompt) => {
          // Built once per prompt, as the button and the plain form share the same content.
          const text = (
            <>
              <Quote {...iconStroke(20)} aria-hidden />
              <span>{prompt.text}</span>
            </>
          );
          // The buttons are disabled while a change is being saved, so that a prompt isn't sent
          // off in the middle of it.
          return (
            <li key={prompt.id}>
              {use ? (
                <button type="button" disabled={controls?.saving} onClick={() => use(prompt)}>
                  {text}
                  <ArrowRight {...iconStroke(16)} className={styles.arrow} aria-hidden />
                </button>
              ) : (
                <div>{text}</div>
              )}
            </li>
          );
        })}
      </ul>
    </Section>
  );
}

/**
 * Keeps no mode of its own: it shows the one it is given and reports the choice to the sheet,
 * which redraws the content.
 */
function ContentModes({ mode, onChange }: { mode: ContentMode; onChange: (mode: ContentMode) => void }) {
  const { t } = useTranslation();
  return (
    <SegmentedControl
      label={t('memory.skills.detail.content')}
      size="sm"
      appearance="raised"
      value={mode}
      options={[
        { value: 'preview', label: t('memory.skills.detail.preview'), icon: <Eye {...iconStroke(14)} aria-hidden /> },
        { value: 'source', label: t('memory.skills.detail.source'), icon: <CodeXml {...iconStroke(14)} aria-hidden /> },
      ]}
      onChange={onChange}
    />
  );
}

function Bullets({ title, texts }: { title: string; texts: readonly string[] }) {
  if (texts.length === 0) return null;
  // The texts carry no ids, so the keys are worked out from the whole list at once. They are
  // matched by index and must stay in the order of the texts.
  const keys = stableTextKeys(texts);
  return (
    <Section title={title}>
      <ul className={styles.bullets}>
        {texts.map((text, index) => (
          <li key={keys[index]}>{text}</li>
        ))}
      </ul>
    </Section>
  );
}

/**
 * The common frame of the parts below the header. Trailing shares the row with the heading, and
 * when it is missing the heading stands there alone.
 */
function Section({ title, trailing, children }: { title: string; trailing?: ReactNode; children: ReactNode }) {
  return (
    <section className={styles.section}>
      <div className={styles.sectionHeader}>
        <h2>{title}</h2>
        {trailing}
      </div>
      {children}
    </section>
  );
}
