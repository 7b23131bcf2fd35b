import { i18n } from '../../../common/i18n/i18n.ts';
import type { InsightBlock, InsightDetail, InsightPassage, InsightTopic } from '../../../common/insights.ts';
import { asNonEmptyString, isRecord } from '../../../common/loose-values.ts';
import { linkHost } from '../../content/cards/components/values.ts';
import { insightDateLabel } from '../insight-date.ts';
import { insightTypeLabel } from '../insight-types.ts';
import { buildInsightActionHandoff, detailSources, type InsightAction, type InsightActionHandoff } from './insight-handoff.ts';
import { type InsightSourceView, type SourceRef, sourceRefFromUnknown, viewSource } from './insight-sources.ts';

/** Turns the server's answer about an insight into what its page shows. */

/** With the path of the content in the answer, by which it can be corrected. */
export interface CorrectablePassage extends Partial<InsightPassage> {
  readonly fieldPath?: string;
}

export interface InsightBlockView extends CorrectablePassage {
  readonly style: string;
  readonly label?: string;
  readonly tone?: 'muted';
  readonly items?: readonly CorrectablePassage[];
  readonly blocks?: readonly InsightBlockView[];
}

export interface InsightCoverView {
  readonly imageUrl: string;
  readonly caption?: string;
  readonly source?: InsightSourceView;
}

export interface InsightDetailModel {
  readonly id: string;
  readonly type: string;
  readonly typeLabel: string;
  readonly title: string;
  readonly dateLabel: string;
  readonly sourceCount: number;
  readonly coreJudgment?: string;
  readonly coreJudgmentFieldPath?: string;
  readonly sources: readonly InsightSourceView[];
  readonly cover?: InsightCoverView;
  readonly whyNow?: CorrectablePassage;
  readonly hero?: CorrectablePassage;
  readonly thinking: readonly InsightBlockView[];
  readonly relatedTopics: readonly InsightTopic[];
  readonly nextActions: readonly Pick<InsightAction, 'id' | 'label'>[];
}

export interface MappedInsight {
  readonly detail: InsightDetailModel;
  /** What each next step tells the assistant, by the step's id. */
  readonly handoffs: ReadonlyMap<string, InsightActionHandoff>;
}

/** What is no list counts as an empty one. */
const list = <T>(value: readonly T[] | null | undefined): readonly T[] => (Array.isArray(value) ? value : []);

export function mapInsightDetail(answer: InsightDetail): MappedInsight {
  const { id, type, title, summary, source, why_now: whyNow, hero } = answer;
  const primary = sourceRefFromUnknown(source?.primary);
  const sources = detailSources(answer);
  const cover = insightCover(answer, sources, primary);
  const actions = nextActions(answer);
  const detail: InsightDetailModel = {
    ...{ id, type, title },
    typeLabel: insightTypeLabel(type, answer.type_label),
    dateLabel: insightDateLabel(answer.created_at, answer.time_label),
    sourceCount: Math.max(sources.length, source?.count ?? 0),
    ...(summary?.trim() && { coreJudgment: summary, coreJudgmentFieldPath: '/summary' }),
    sources: sources.map(viewSource),
    ...(cover && { cover }),
    ...(whyNow && { whyNow: { ...whyNow, fieldPath: '/why_now/content' } }),
    ...(hero && { hero: { ...hero, fieldPath: '/hero/content' } }),
    thinking: list(answer.thinking).map((block, index) => mapBlock(block, `/thinking/${index}`, 0)),
    relatedTopics: list(answer.related_topics).map(({ id, name }) => ({ id, name })),
    nextActions: actions.map(({ id, label }) => ({ id, label })),
  };
  return { detail, handoffs: new Map(actions.map((action) => [action.id, buildInsightActionHandoff(answer, action)])) };
}

// Next steps

const FALLBACK_ACTION_KEYS = ['forYou.insightDetail.goDeeper', 'forYou.insightDetail.makeConcrete'] as const;
export const FALLBACK_ACTION_ID_PREFIX = 'generic:';

/** Where the server sends none, there are some that fit every insight. */
function nextActions({ next_actions, actions, title }: InsightDetail): readonly InsightAction[] {
  const steps = list(next_actions);
  if (steps.length > 0)
    return steps.map(({ id, label, message, handoff_context }, index) => ({
      ...{ id: id ?? `action:${index}`, label, message: message?.trim() || label },
      ...(handoff_context && { handoff_context }),
    }));
  const texts = list(actions);
  if (texts.length > 0) return texts.map((text, index) => ({ id: `action:${index}`, label: text, message: text }));
  return FALLBACK_ACTION_KEYS.map((key, index) => {
    const label = i18n.t(key);
    return { id: `${FALLBACK_ACTION_ID_PREFIX}${index}`, label, message: `${label}: ${title}` };
  });
}

// The reasoning

/** Blocks that lie deeper are left out. */
const MAX_BLOCK_DEPTH = 3;

export function mapBlock(block: InsightBlock, path: string, depth: number): InsightBlockView {
  const { style, heading, content, tone, label } = block;
  const items = list(block.items);
  const blocks = depth < MAX_BLOCK_DEPTH ? list(block.blocks) : [];
  return {
    style,
    ...(heading && { heading }),
    ...(content && { content, fieldPath: `${path}/content` }),
    ...(tone === 'muted' && { tone }),
    ...(label && { label }),
    ...(items.length > 0 && {
      items: items.map(({ heading, content }, index) => ({
        ...{ heading, content },
        ...(content && { fieldPath: `${path}/items/${index}/content` }),
      })),
    }),
    ...(blocks.length > 0 && { blocks: blocks.map((child, index) => mapBlock(child, `${path}/blocks/${index}`, depth + 1)) }),
  };
}

// The picture

/** A picture of the reasoning, where one lies right inside one of its blocks; or else that of the first source. */
export function insightCover(
  { thinking, source }: Pick<InsightDetail, 'thinking' | 'source'>,
  sources: readonly SourceRef[],
  primary: SourceRef | undefined,
): InsightCoverView | undefined {
  const picture = list(thinking)
    .flatMap(({ blocks }) => list(blocks))
    .find(({ style, image_url }) => style === 'image' && asNonEmptyString(image_url));
  const imageUrl = picture?.image_url ?? asNonEmptyString(isRecord(source?.primary) && source.primary.thumbnail_url);
  if (!imageUrl) return undefined;
  const named = picture?.source_ref ? sources.find(({ ref }) => ref === picture.source_ref) : undefined;
  const shown = named ?? primary ?? sources[0];
  const caption = shown && [shown.label.trim(), shown.type === 'public' ? linkHost(shown.ref) : ''].filter(Boolean).join(' · ');
  return { imageUrl, ...(caption && { caption }), ...(shown && { source: viewSource(shown) }) };
}
