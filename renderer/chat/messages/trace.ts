/*
 * Builds the steps that led to an answer from a stored message: at most one thinking step, then
 * the tools in their stored order. Whether the run still goes decides how an unfinished tool is
 * shown. `humanizeToolName` stands apart and turns a raw tool name into words.
 */
import { withoutAbsent } from '../../../common/loose-values.ts';
import type { ChatMessage, ChatMessageTool } from '../../../common/services/chat/chat.ts';

/** What the assistant thought and looked up on the way to an answer. Times are in milliseconds. */
export interface ReasoningTrace {
  readonly steps: readonly TraceStep[];
  readonly startedAt: number;
  readonly endedAt: number;
}

export type TraceStep = ThinkingStep | ToolStep;

export interface ThinkingStep {
  readonly kind: 'thinking';
  readonly text: string;
  readonly status: 'done';
}

export interface ToolStep {
  readonly kind: 'tool';
  readonly id: string;
  readonly name: string;
  readonly desc: string;
  /** "incomplete": its run ended before it did. */
  readonly status: 'finish' | 'calling' | 'incomplete';
  readonly title?: string;
  readonly category?: string;
  readonly icon?: string;
  readonly summary?: string;
}

export function traceFromChatMessage(
  { thinking, thinkingMs, tools }: Pick<ChatMessage, 'thinking' | 'thinkingMs' | 'tools'>,
  createdAt: number,
  runActive: boolean,
): ReasoningTrace | undefined {
  // Time without text counts as thinking too, and gives a step with an empty text.
  const hasThinking = thinking !== '' || thinkingMs > 0;
  if (!hasThinking && tools.length === 0) return undefined;
  const thought: ThinkingStep[] = hasThinking ? [{ kind: 'thinking', text: thinking, status: 'done' }] : [];
  // The message's time is taken as the end, and the start is reckoned back from it: created at
  // 5000 with 2000 ms of thinking, it starts at 3000.
  return {
    steps: [...thought, ...tools.map((tool) => toolStep(tool, runActive))],
    startedAt: hasThinking ? createdAt - thinkingMs : createdAt,
    endedAt: createdAt,
  };
}

function toolStep({ id, name, desc, status, title, category, icon, summary }: ChatMessageTool, runActive: boolean): ToolStep {
  // `calling` holds only while the run is active; any other status but `finish` becomes
  // `incomplete`. Empty optional texts are dropped, but `desc` stays even when empty.
  return withoutAbsent({
    kind: 'tool',
    id,
    name,
    desc,
    status: status === 'finish' ? status : status === 'calling' && runActive ? status : 'incomplete',
    title: title || undefined,
    category: category || undefined,
    icon: icon || undefined,
    summary: summary || undefined,
  } as const);
}

/** "mcp__github__create_issue" becomes "Create Issue". */
export function humanizeToolName(rawName: string): string {
  const pieces = rawName.split('__');
  const name = pieces[0] === 'mcp' && pieces.length >= 3 ? pieces.slice(2).join(' ') : rawName;
  // Camel case is split first, while the capitals still mark the words: `calendar.listEvents`
  // becomes `calendar.list Events`, then `calendar list Events`, then `Calendar List Events`.
  return name
    .replace(/([a-z0-9])([A-Z])/g, '$1 $2')
    .replace(/[._-]+/g, ' ')
    .trim()
    .replace(/(^|\s)(\S)/g, (_, space: string, letter: string) => space + letter.toUpperCase());
}
