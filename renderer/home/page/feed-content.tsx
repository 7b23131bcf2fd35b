import ArrowRight from 'lucide-react/icons/arrow-right';
import ChevronRight from 'lucide-react/icons/chevron-right';
import Maximize2 from 'lucide-react/icons/maximize-2';
import RotateCw from 'lucide-react/icons/rotate-cw';
import type { ReactNode } from 'react';
import { SlotBarChart, SlotLineChart, SlotThreadChart } from '../../content/cards/slots/charts.tsx';
import { StatusLabel } from '../../tasks/status-line.tsx';
import { Button } from '../../ui/controls/button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { FileIcon } from '../../ui/files/file-artwork.tsx';
import { ResourceImage } from '../../ui/images/resource-image.tsx';
import { SkeletonLine } from '../../ui/surfaces/skeleton.tsx';
import { stableTextKeys } from '../../ui/text-keys.ts';
import type { HomeFeedContent, HomePreviewSection, HomeRichContent, OnHomeAction } from '../records.ts';
import styles from './feed-content.module.css';
import { plotFractions } from './plot-fractions.ts';

interface FeedContentProps {
  itemId: string;
  content: HomeFeedContent;
  /** For content that failed, where it can be tried again. */
  retryTitle: string | undefined;
  onAction: OnHomeAction;
}

/** What an item has brought: a recap in short, a file, a chart. */
export function FeedContent({ itemId, content, retryTitle, onAction }: FeedContentProps) {
  const openArtifact = (artifactId: string) => () => onAction({ type: 'openArtifact', itemId, artifactId });
  const moreLink = (moreTitle: string | null, kind?: ContentLinkProps['kind']) =>
    moreTitle && <ContentLink title={moreTitle} kind={kind} onPress={() => onAction({ type: 'viewAllArtifacts', itemId })} />;
  return (
    <div className={styles.content} data-content={content.kind}>
      {body()}
    </div>
  );

  function body(): ReactNode {
    switch (content.kind) {
      case 'preview':
        return (
          <>
            <ul className={styles.preview}>
              {content.sections.map((section, index) => (
                <PreviewSection
                  // biome-ignore lint/suspicious/noArrayIndexKey: a section is known by its place
                  key={index}
                  section={section}
                  onStep={(actionId) => onAction({ type: 'performPreviewAction', itemId, actionId })}
                />
              ))}
            </ul>
            <ContentLink title={content.linkTitle} opensBox onPress={() => onAction({ type: 'viewDocument', itemId })} />
          </>
        );
      case 'file':
        return (
          <div className={styles.box}>
            <button type="button" className={styles.file} onClick={openArtifact(content.id)}>
              <FileIcon kind="text" label={content.typeLabel} size={36} />
              <span className={styles.fileTexts}>
                <span className={styles.fileName}>{content.name}</span>
                {content.metadata.length > 0 && <span className={styles.caption}>{content.metadata.join(' · ')}</span>}
              </span>
            </button>
            {moreLink(content.moreTitle, 'artifacts')}
          </div>
        );
      case 'image':
        return (
          <div className={styles.box}>
            <button type="button" className={styles.image} aria-label={content.title} onClick={openArtifact(content.id)}>
              {content.imageUrl && <ResourceImage url={content.imageUrl} alt="" />}
            </button>
            {moreLink(content.moreTitle)}
          </div>
        );
      case 'generating':
        return (
          <>
            <p className={styles.muted}>{content.title}</p>
            <SkeletonLine height={8} />
            <SkeletonLine height={8} width={200} />
          </>
        );
      case 'failure':
        return (
          <>
            <p className={styles.muted}>{content.message}</p>
            {retryTitle && (
              <Button size="sm" shape="pill" className={styles.retry} onClick={() => onAction({ type: 'retry', itemId })}>
                <RotateCw {...iconStroke(14)} aria-hidden />
                {retryTitle}
              </Button>
            )}
          </>
        );
      default:
        return (
          <>
            <FeedRichArtifact content={content} onPress={openArtifact(content.id)} />
            {moreLink(content.moreTitle, 'artifacts')}
          </>
        );
    }
  }
}

interface PreviewSectionProps {
  section: HomePreviewSection;
  onStep: (actionId: string) => void;
}

function PreviewSection({ section: { subtitle, actions, lines, plain }, onStep }: PreviewSectionProps) {
  const keys = stableTextKeys(lines);
  return (
    <>
      {subtitle && <li className={styles.subtitle}>{subtitle}</li>}
      {actions.map(({ id, title, isEnabled }) => (
        <li key={id} className={styles.nextStep}>
          <button type="button" className={styles.step} data-tooltip={title} disabled={!isEnabled} onClick={() => onStep(id)}>
            <span>{title}</span>
            {isEnabled && <ArrowRight {...iconStroke(14)} aria-hidden />}
          </button>
        </li>
      ))}
      {actions.length === 0 &&
        lines.map((line, index) => (
          <li key={keys[index]} className={plain ? styles.plain : styles.point}>
            {line}
          </li>
        ))}
    </>
  );
}

export interface ContentLinkProps {
  title: string;
  onPress: () => void;
  kind?: 'preview' | 'artifacts' | undefined;
  /** A press anywhere on the content is one on the link. */
  opensBox?: boolean;
}

export function ContentLink({ title, onPress, kind = 'preview', opensBox = false }: ContentLinkProps) {
  const isPreview = kind === 'preview';
  const Arrow = isPreview ? ArrowRight : ChevronRight;
  return (
    <>
      {isPreview && <hr className={styles.rule} />}
      <button type="button" className={styles.link} data-kind={kind} data-opens-box={opensBox || undefined} onClick={onPress}>
        {title}
        <Arrow {...iconStroke(14)} aria-hidden />
      </button>
    </>
  );
}

// Messages, to-dos, tasks and charts

export function FeedRichArtifact({ content, onPress }: { content: HomeRichContent; onPress: () => void }) {
  return (
    <button type="button" className={styles.rich} data-kind={content.kind} onClick={onPress}>
      {richBody(content)}
    </button>
  );
}

function richBody(content: HomeRichContent): ReactNode {
  switch (content.kind) {
    case 'email':
      return (
        <>
          <span className={styles.richHead}>
            <span className={styles.caption}>{content.label}</span>
            <Maximize2 {...iconStroke(14)} aria-hidden />
          </span>
          {content.recipient && <span className={styles.line}>{content.recipient}</span>}
          <span className={styles.line}>{content.subject}</span>
          {content.snippet && <span className={styles.snippet}>{content.snippet}</span>}
        </>
      );
    case 'checklist':
      return stableTextKeys(content.items).map((key, index) => (
        <span key={key} className={styles.point}>
          {content.items[index]}
        </span>
      ));
    case 'task':
      return (
        <>
          <span className={styles.richHead}>
            <StatusLabel status={content.statusTone} label={content.status} />
            {content.time && <span className={styles.caption}>{content.time}</span>}
          </span>
          <span className={styles.taskTitle}>{content.title}</span>
        </>
      );
    case 'plot':
      return <ArtifactPlot content={content} />;
  }
}

export function ArtifactPlot({ content }: { content: Extract<HomeRichContent, { kind: 'plot' }> }) {
  const { chartType, series, labels, title, caption } = content;
  const axis = labels.length > 0 ? labels : undefined;
  const heading = title ?? caption ?? undefined;
  if (chartType === 'bar') return <SlotBarChart caption={caption ?? heading} bars={plotFractions(series, true)} dayLabels={axis} />;
  const points = plotFractions(series, false);
  if (chartType === 'trend') return <SlotThreadChart label={heading} points={points} />;
  return (
    <>
      {heading && <span className={styles.caption}>{heading}</span>}
      <SlotLineChart points={points} xLabels={axis} />
    </>
  );
}
