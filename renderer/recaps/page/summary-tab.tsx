import ArrowRight from 'lucide-react/icons/arrow-right';
import Hash from 'lucide-react/icons/hash';
import { type ReactNode, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { CardContext } from '../../content/cards/card-context.ts';
import { keepCardFocus } from '../../content/cards/kept-card-focus.ts';
import { CorrectionField, CorrectionScope, type CorrectionScopeProps } from '../../content/correction/correction-scope.tsx';
import { Markdown } from '../../content/markdown/markdown.tsx';
import { ListeningTaskCard } from '../../tasks/listening-task-card.tsx';
import { TodoList } from '../../todos/todo-list.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { Spinner } from '../../ui/controls/spinner.tsx';
import { Tag } from '../../ui/controls/tag.tsx';
import { Card } from '../../ui/surfaces/card.tsx';
import { stableTextKeys } from '../../ui/text-keys.ts';
import type { RecapContent, RecapStoreState } from '../recap-state.ts';
import { FishboneTree } from './fishbone-tree.tsx';
import { type RecapBodySection, splitRecapBody } from './recap-body.ts';
import styles from './summary-tab.module.css';

export interface RecapSummaryProps {
  content: RecapContent;
  fishbone: RecapStoreState['fishbone'];
  todoContext: CardContext;
  onOpenTopic: (topicId: string) => void;
  onOpenTask: (taskId: string) => void;
  /** Takes a next step over into the composer. */
  onAskAboutStep: (step: string) => void;
  /** Sends a word that the user has corrected. */
  onSubmitCorrection: CorrectionScopeProps['onSubmit'];
}

const MAX_NEXT_STEPS = 3;

/** What the recap says, then what Zelu adds to it. A recap with a text of its own needs no summary, conclusions or insight. */
export function RecapSummary(props: RecapSummaryProps) {
  const { content, fishbone, todoContext, onOpenTopic, onOpenTask, onAskAboutStep, onSubmitCorrection } = props;
  const { t } = useTranslation();
  const { summary, body, contentState, conclusions, todos, insights, taskIds, topics } = content;
  const sections = useMemo(() => splitRecapBody(body), [body]);
  const hasBody = sections.length > 0;
  const nextSteps = content.nextSteps.flatMap((step) => step.trim() || []).slice(0, MAX_NEXT_STEPS);
  return (
    <CorrectionScope enabled onSubmit={onSubmitCorrection}>
      <div className={styles.summary}>
        {summary && !hasBody && <RecapText fieldPath="/summary" text={summary} />}
        {contentState !== 'substantive' && (
          <p className={styles.note} data-text-selectable="true">
            {t('recap.lowSignal')}
          </p>
        )}
        {!hasBody && conclusions.length > 0 && (
          <AddedSection title={t('recap.section.topicsCovered')}>
            <Conclusions texts={conclusions} />
          </AddedSection>
        )}
        {todos.length > 0 && (
          <AddedSection title={t('recap.section.todos')}>
            <Card border="none" background="var(--zelu-surface)" className={styles.todos} onFocus={keepCardFocus}>
              <TodoList todos={todos} ctx={todoContext} />
            </Card>
          </AddedSection>
        )}
        {hasBody && <RecapBodySections body={body} sections={sections} />}
        {!hasBody && insights && (
          <AddedSection title={t('recap.section.insights')}>
            <RecapText fieldPath="/insights" text={insights} />
          </AddedSection>
        )}
        {taskIds.length > 0 && (
          <AddedSection title={t('recap.section.tasks')}>
            <div className={styles.tasks}>
              {taskIds.map((id) => (
                <ListeningTaskCard key={id} taskId={id} dwelled visible onOpen={onOpenTask} />
              ))}
            </div>
          </AddedSection>
        )}
        {fishbone.status === 'ready' && fishbone.groups.length > 0 && (
          <AddedSection title={t('recap.section.listeningSummary')}>
            <FishboneTree groups={fishbone.groups} />
            <p className={styles.footnote}>{t('recap.fishboneFootnote')}</p>
          </AddedSection>
        )}
        {topics.length > 0 && (
          <AddedSection title={t('recap.section.topics')}>
            <div className={styles.topics}>
              {topics.map(({ id, title }) => (
                <Tag key={id} shape="pill" interactive icon={<Hash {...iconStroke(12)} aria-hidden />} onClick={() => onOpenTopic(id)}>
                  {title}
                </Tag>
              ))}
            </div>
          </AddedSection>
        )}
        {nextSteps.length > 0 && (
          <AddedSection title={t('recap.section.whatsNext')}>
            <div className={styles.steps}>
              {nextSteps.map((step, index) => (
                <button
                  // biome-ignore lint/suspicious/noArrayIndexKey: equal steps are told apart by their order alone
                  key={index}
                  type="button"
                  aria-label={t('recap.whatsNextAsk', { step })}
                  onClick={() => onAskAboutStep(step)}
                >
                  <span>{step}</span>
                  <ArrowRight {...iconStroke(16)} aria-hidden />
                </button>
              ))}
            </div>
          </AddedSection>
        )}
      </div>
    </CorrectionScope>
  );
}

interface RecapTextProps {
  /** Where the text stands in the recap. */
  fieldPath: string;
  text: string;
  /** The whole text of which this is a section, with what comes before it. */
  source?: { readonly text: string; readonly prefix: string };
}

const RecapText = ({ fieldPath, text, source = { text, prefix: '' } }: RecapTextProps) => (
  <CorrectionField descriptor={{ fieldPath, sourceText: source.text, prefix: source.prefix }}>
    <Markdown text={text} typography="document" appear={false} className={styles.text} />
  </CorrectionField>
);

function Conclusions({ texts }: { texts: readonly string[] }) {
  const keys = stableTextKeys(texts);
  return (
    <ul className={styles.conclusions}>
      {texts.map((text, index) => (
        <li key={keys[index]}>
          <CorrectionField descriptor={{ fieldPath: `/conclusions/${index}`, sourceText: text, prefix: '' }}>
            <Markdown text={text} typography="document" appear={false} highlightCode={false} />
          </CorrectionField>
        </li>
      ))}
    </ul>
  );
}

const LEAD_IN_KEY = 'lead-in';

function RecapBodySections({ body, sections }: { body: string; sections: readonly RecapBodySection[] }) {
  const keys = stableTextKeys(sections.map(({ title }) => title ?? LEAD_IN_KEY));
  return sections.map(({ title, markdown, prefix }, index) => (
    <section key={keys[index]} className={styles.section} data-recap-text="true">
      {/* Headings are Markdown like the text: signs in them are escaped, and words may be bold. */}
      {title !== null && <Markdown text={`## ${title}`} typography="document" appear={false} className={styles.heading} />}
      {markdown && <RecapText fieldPath="/body" text={markdown} source={{ text: body, prefix }} />}
    </section>
  ));
}

/** What isn't part of the recap's text has a quiet title, so that the text leads. */
const AddedSection = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className={styles.added}>
    <h2>{title}</h2>
    {children}
  </section>
);

/** In place of the summary until it has been written. */
export function SummaryGenerating() {
  const { t } = useTranslation();
  return (
    <p className={styles.generating} aria-busy>
      <Spinner size={18} />
      {t('recap.summaryGenerating')}
    </p>
  );
}
