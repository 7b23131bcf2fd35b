import type { ChatMessageVM } from '../messages/message.ts';
import type { TraceStep } from '../messages/trace.ts';
import type { SessionView } from '../session/session-view.ts';

/** A text that changes with everything that can change the height of a feed. */

const signatures = new WeakMap<ChatMessageVM, string>();

const stepSignature = (step: TraceStep) =>
  step.kind === 'thinking'
    ? `think:${step.status}:${step.text.length}`
    : [step.id, step.status, step.desc.length, step.title?.length ?? 0, step.summary?.length ?? 0].join(':');

function messageSignature(message: ChatMessageVM): string {
  let signature = signatures.get(message);
  if (signature === undefined) {
    const { sidekick, source, listening, trace, attachments } = message;
    signature = [
      message.key,
      message.role,
      message.text.length,
      sidekick ? `${sidekick.id ?? ''}:${sidekick.name ?? ''}` : '',
      source ? `${source.kind}:${source.fromChatTitle.length}` : '',
      listening ? `${listening.listeningId}:${listening.title.length}` : '',
      message.isStreaming ? 'streaming' : 'settled',
      trace?.steps.map(stepSignature).join(',') ?? '',
      message.cards.length,
      attachments?.length ?? 0,
    ].join(':');
    signatures.set(message, signature);
  }
  return signature;
}

export interface FeedFace {
  readonly isEmpty: boolean;
  readonly isThinking: boolean;
}

export function scrollSignature(
  { status, older, hydrated }: SessionView,
  messages: readonly ChatMessageVM[],
  { isEmpty, isThinking }: FeedFace,
): string {
  const thinking = isThinking ? `thinking:${messages.at(-1)?.key ?? 'run'}` : '';
  return [status, older, hydrated ? 'hydrated' : 'cold', isEmpty ? 'empty' : '', thinking, ...messages.map(messageSignature)].join('|');
}
