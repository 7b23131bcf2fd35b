import type { InsightDetail, InsightStep } from '../../../common/insights.ts';
import { asNonEmptyString, isRecord, type JsonRecord, listOf, textOf } from '../../../common/loose-values.ts';
import type { TargetedMessageOptions } from '../../chat/runtime/use-chat-runtime.ts';
import type { MessageRefer } from '../../workspace/chat-records.ts';
import { type SourceRef, sourceRefFromUnknown } from './insight-sources.ts';

/** What the assistant is told when the user presses one of the next steps of an insight. */

export interface InsightAction extends Pick<InsightStep, 'label' | 'handoff_context'> {
  readonly id: string;
  readonly message: string;
}

export interface InsightActionContext extends JsonRecord {
  readonly kind: 'insight_action';
  readonly insight_id: string;
  readonly action_id: string;
  readonly action_message: string;
}

export interface InsightActionHandoff {
  readonly text: string;
  readonly options: TargetedMessageOptions;
}

/** The sources of the answer, or else the one that it names first. */
export function detailSources({ sources, source }: Pick<InsightDetail, 'sources' | 'source'>): readonly SourceRef[] {
  const listed = readSources(sources);
  return listed.length > 0 ? listed : readSources([source?.primary]);
}

const readSources = (sources: unknown) => listOf(sources).flatMap((source) => sourceRefFromUnknown(source) ?? []);

export function buildInsightActionContext(answer: InsightDetail, action: InsightAction): InsightActionContext {
  const { title, summary, type, type_label, hero, why_now, primary_topic, created_at, time_label } = answer;
  const ids = { insight_id: answer.id, action_id: action.id, action_message: action.message };
  const given: JsonRecord = action.handoff_context ?? {};
  const textOr = (key: keyof typeof ids) => (typeof given[key] === 'string' ? given[key] : ids[key]);
  return {
    ...{ title, summary, type, type_label, hero, why_now, primary_topic, created_at, time_label },
    related_topics: listOf(answer.related_topics),
    sources: detailSources(answer),
    ...given,
    kind: 'insight_action',
    insight_id: textOr('insight_id'),
    action_id: textOr('action_id'),
    action_message: textOr('action_message'),
  };
}

const contentOf = (passage: unknown) => (isRecord(passage) ? textOf(passage.content) : '');

/** The main topic first, each only once. */
function contextTopics({ primary_topic, related_topics }: InsightActionContext): readonly JsonRecord[] {
  const topics = [primary_topic, ...listOf(related_topics)].filter(isRecord).filter(({ id, name }) => textOf(id) || textOf(name));
  return topics.filter(({ id }, index) => !textOf(id) || topics.findIndex((topic) => topic.id === id) === index);
}

const contextSources = ({ sources }: InsightActionContext) => readSources(sources);

const withId = (name: string, id: string) => (name && id ? `${name} (${id})` : name || id);
const formatTopic = ({ id, name }: JsonRecord) => withId(textOf(name), textOf(id));
const formatSource = ({ type, label, ref }: SourceRef) => withId(label.trim(), `${type}: ${ref}`);

/** Only lines with a value. */
const valued = (...lines: readonly (readonly [label: string, value: string])[]) =>
  lines.filter(([, value]) => value).map(([label, value]) => `${label}: ${value}`);

export function buildInsightHiddenText(context: InsightActionContext): string {
  const { insight_id, action_message, title, type_label, summary, hero, why_now } = context;
  return [
    'The user tapped a "What\'s next" action on an Insight card.',
    'Treat this as an explicit request to continue from that Insight, not as a standalone chat message.',
    '',
    `User-visible request: ${action_message}`,
    '',
    'Insight context:',
    `- insight_id: ${insight_id}`,
    ...valued(
      ['- title', textOf(title)],
      ['- type', textOf(type_label)],
      ['- summary', textOf(summary)],
      ['- recommended_direction', contentOf(hero)],
      ['- why_now', contentOf(why_now)],
      ['- related_topics', contextTopics(context).map(formatTopic).join(', ')],
      ['- sources', contextSources(context).map(formatSource).join('; ')],
    ),
    '',
    'What to do:',
    'Use the Insight context as grounding. Do not ask the user what "this" refers to.',
    'Carry out the requested action directly when possible. If critical information is missing, ask one concise clarification.',
    'When creating or updating tasks, preserve the source topic/source refs from this Insight.',
  ].join('\n');
}

export const buildInsightQuotedText = ({ title, summary, hero, why_now, action_message }: InsightActionContext): string =>
  valued(
    ['Insight', textOf(title)],
    ['Summary', textOf(summary)],
    ['Recommended', contentOf(hero)],
    ['Why now', contentOf(why_now)],
    ['Action', textOf(action_message)],
  ).join('\n');

export function buildInsightRefer(context: InsightActionContext): MessageRefer {
  const refsOf = (type: string) => contextSources(context).map((source) => (source.type === type ? source.ref : undefined));
  const topicIds = contextTopics(context).map(({ id }) => id);
  return {
    quoted_text: buildInsightQuotedText(context),
    resource_ids: [],
    topic_ids: distinct([...topicIds, ...refsOf('topic')]),
    task_ids: distinct(refsOf('task')),
    view: { page: 'insight_action', snapshot: context },
  };
}

const distinct = (ids: readonly unknown[]) => [...new Set(ids.flatMap((id) => asNonEmptyString(id) ?? []))];

/** Each step begins a chat of its own. */
export function buildInsightActionHandoff(answer: InsightDetail, action: InsightAction): InsightActionHandoff {
  const context = buildInsightActionContext(answer, action);
  const options = { hiddenText: buildInsightHiddenText(context), refer: buildInsightRefer(context), newSession: true };
  return { text: action.message, options };
}
