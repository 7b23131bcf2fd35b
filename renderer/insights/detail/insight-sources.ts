import type { LucideProps } from 'lucide-react';
import File from 'lucide-react/icons/file';
import Globe from 'lucide-react/icons/globe';
import Hash from 'lucide-react/icons/hash';
import ListTodo from 'lucide-react/icons/list-todo';
import MessageCircleQuestion from 'lucide-react/icons/message-circle-question-mark';
import type { ComponentType } from 'react';
import { i18n } from '../../../common/i18n/i18n.ts';
import type { InsightSource } from '../../../common/insights.ts';
import { isRecord, lookUp, textOf } from '../../../common/loose-values.ts';
import { RecapIcon } from '../../ui/images/glyphs.tsx';
import type { RouteDetailTarget } from '../../workspace/navigation/targets.ts';

/** What an insight rests on: how each source is shown, and what opens it. */

export type SourceRef = Pick<InsightSource, 'type' | 'label' | 'ref' | 'publisher'>;

export interface InsightSourceView extends SourceRef {
  readonly subtitle: string;
  readonly canOpen: boolean;
}

export type InsightSourceTarget =
  { readonly kind: 'route'; readonly target: RouteDetailTarget } | { readonly kind: 'external'; readonly url: string };

export function sourceRefFromUnknown(value: unknown): SourceRef | undefined {
  if (!isRecord(value)) return undefined;
  const { type, label, ref } = value;
  if (typeof type !== 'string' || typeof label !== 'string' || typeof ref !== 'string') return undefined;
  const publisher = textOf(value.publisher);
  return { type, label, ref, ...(publisher && { publisher }) };
}

export const viewSource = (source: SourceRef): InsightSourceView => ({
  ...source,
  subtitle: insightSourceSubtitle(source),
  canOpen: resolveInsightSourceTarget(source) !== undefined,
});

// How they look

export type SourceKind = 'listening' | 'web' | 'chat' | 'topic' | 'task' | 'unknown';

const SOURCE_KINDS: Readonly<Record<string, SourceKind>> = {
  meeting: 'listening',
  listening: 'listening',
  public: 'web',
  chat: 'chat',
  topic: 'topic',
  task: 'task',
};

export const sourceKind = (type: string): SourceKind => lookUp(SOURCE_KINDS, type) ?? 'unknown';

export const SOURCE_ICONS: Readonly<Record<SourceKind, ComponentType<LucideProps>>> = {
  listening: RecapIcon,
  web: Globe,
  chat: MessageCircleQuestion,
  topic: Hash,
  task: ListTodo,
  unknown: File,
};

const SUBTITLE_KEYS = {
  listening: 'memory.files.kind.listeningRecap',
  web: 'forYou.insightDetail.sourceWeb',
  chat: 'navigation.chat.label',
  topic: 'memory.kind.topic',
  task: 'task.title',
  unknown: 'memory.files.source',
} as const;

export function insightSourceSubtitle({ type, publisher }: SourceRef): string {
  const kind = sourceKind(type);
  const name = i18n.t(type === 'memory' ? 'memory.title' : SUBTITLE_KEYS[kind]);
  return kind === 'web' && publisher ? `${name} · ${publisher}` : name;
}

// What opens them

export function resolveInsightSourceTarget({ type, ref }: SourceRef): InsightSourceTarget | undefined {
  switch (sourceKind(type)) {
    case 'listening': {
      const listeningChatId = listeningChatIdFromRef(ref);
      return listeningChatId ? { kind: 'route', target: { routeId: 'recap', listeningChatId, source: 'insight' } } : undefined;
    }
    case 'web':
      return isHttpUrl(ref) ? { kind: 'external', url: ref } : undefined;
    case 'topic':
      return ref ? { kind: 'route', target: { routeId: 'memory.topic', topicId: ref } } : undefined;
    case 'task':
      return ref ? { kind: 'route', target: { routeId: 'task', taskId: ref } } : undefined;
    default:
      return undefined;
  }
}

const isHttpUrl = (text: string) => ['http:', 'https:'].includes(URL.parse(text)?.protocol ?? '');

const LISTENING_REF = /^(?:(?:meeting|listening|chat|lst)[:_-]?)?(\d{1,10})$/;

/** Sources name a listening in several ways, such as "lst-42" or "42". */
export function listeningChatIdFromRef(ref: string): number | undefined {
  return Number(LISTENING_REF.exec(ref.trim())?.[1]) || undefined;
}
