import { useCallback, useEffect, useState } from 'react';
import type { HomeArtifact, HomeDeliveryAnswer, HomeViewedTarget } from '../../../common/home-feed.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { useChatRuntimeObject } from '../../chat/runtime/chat-runtime.ts';
import { onReturnToWindow } from '../../on-return.ts';
import { followExternalUrl } from '../../ui/links/external-links.ts';
import { useShown } from '../../ui/transitions/use-shown.ts';
import type { HomeChatDetail, HomeChatEntry } from './navigation.ts';
import { useHomeRoutineChatNavigation } from './navigation-provider.tsx';
import { useIsChatUncovered, useShownChat } from './use-presentation.ts';

/** What is shown beside a chat, as the user moves on in it. The first detail is the given one. */
export function useHomeRoutineChatDetail(entry: HomeChatEntry, initialDetail: HomeChatDetail, onOpenMyTodos: () => unknown) {
  const [detail, setDetail] = useState(initialDetail);
  const { delivery, failed, retry } = useDelivery(detail);
  /** The last detail of which the user can see the content. */
  const [ready, setReady] = useState<HomeChatDetail>();
  const onReady = useCallback(() => setReady(detail), [detail]);
  useReceipt(entry, detail, ready === detail);
  const { composer } = useChatRuntimeObject();
  const { target } = detail;
  const resolved = delivery?.resolved_artifact?.target;
  const preview = target.kind === 'resource' ? target : resolved;

  return {
    detail,
    delivery,
    resourceId: preview?.kind === 'resource' ? preview.resource_id : null,
    failed,
    retry,
    onReady,
    async openArtifact(artifact: HomeArtifact) {
      const { target } = artifact;
      if (target.kind === 'todo') onOpenMyTodos();
      else if (target.kind !== 'external_link') setDetail(detailOf(artifact, target, detail));
      else if (await followExternalUrl(target.url)) onReady();
    },
    openResource: (resource_id: string) => setDetail({ title: detail.title, receipt: null, target: { kind: 'resource', resource_id } }),
    /** The next message is about the task. */
    editTask() {
      if (target.kind === 'task') composer.stageHomeReference({ title: detail.title, refer: { task_ids: [target.task_id] } });
    },
  };
}

type ShownArtifact = Exclude<HomeArtifact['target'], { kind: 'todo' | 'external_link' }>;

/** An artifact that the user goes on to. It counts as opened where what they came from does. */
function detailOf({ artifact_id, title }: HomeArtifact, target: ShownArtifact, { receipt }: HomeChatDetail): HomeChatDetail {
  if (target.kind === 'task') return { title, target, receipt: null };
  const anchor = { kind: 'artifact', artifact_id } as const;
  const next = target.kind === 'resource' ? target : ({ kind: 'delivery', delivery: target.delivery, tab: 'artifacts', anchor } as const);
  const isCounted = receipt?.action === 'opened';
  return { title, target: next, receipt: isCounted ? { ...receipt, request_id: crypto.randomUUID(), target: next, anchor } : null };
}

/** Reads what the detail shows, where that isn't known yet. */
function useDelivery(detail: HomeChatDetail) {
  const [attempt, setAttempt] = useState(0);
  const [read, setRead] = useState<{ readonly of: HomeChatDetail; readonly answer: HomeDeliveryAnswer | 'failed' }>();
  const { target } = detail;
  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt reads again
  useEffect(() => {
    if (target.kind !== 'delivery') return;
    const reading = new AbortController();
    const { delivery, anchor } = target;
    const settle = (answer: HomeDeliveryAnswer | 'failed') => !reading.signal.aborted && setRead({ of: detail, answer });
    zeluServerSdk.forYou.homeDelivery({ delivery, ...(anchor && { anchor }) }, { signal: reading.signal }).then(
      // The artifact may have changed since home showed it. Another one isn't what the user has pressed.
      (answer) => settle(anchor?.kind !== 'artifact' || answer.resolved_artifact?.artifact_id === anchor.artifact_id ? answer : 'failed'),
      () => settle('failed'),
    );
    return () => reading.abort();
  }, [detail, target, attempt]);
  const answer = read?.of === detail ? read.answer : undefined;
  const failed = answer === 'failed';
  return {
    delivery: failed ? undefined : answer,
    failed,
    retry() {
      setRead(undefined);
      setAttempt(attempt + 1);
    },
  };
}

/** Says once of each detail that the user has seen it. What fails is said again when they return to the window. */
function useReceipt(entry: HomeChatEntry, detail: HomeChatDetail, isReady: boolean): void {
  const navigation = useHomeRoutineChatNavigation();
  const chat = useShownChat();
  const isUncovered = useIsChatUncovered();
  const [attempt, setAttempt] = useState({ detail });
  if (attempt.detail !== detail) setAttempt({ detail });
  const [failed, setFailed] = useState<typeof attempt>();
  const send = sendingOf(detail);
  const canSend = isReady && isUncovered && chat.ready && chat.chatId === entry.chatId;
  useShown(send && canSend ? attempt : undefined, async (attempt) => {
    if (send && !(await navigation?.sendReceipt(entry, send))) setFailed(attempt);
  });
  useEffect(() => (failed === attempt ? onReturnToWindow(() => setAttempt({ detail })) : undefined), [failed, attempt, detail]);
}

function sendingOf({ receipt, viewedTarget }: HomeChatDetail): ((signal: AbortSignal) => Promise<unknown>) | undefined {
  if (viewedTarget) return (signal) => markHomeRoutineArtifactViewed(viewedTarget, signal);
  return receipt ? (signal) => zeluServerSdk.forYou.homeFeedAction(receipt, { signal }) : undefined;
}

export async function markHomeRoutineArtifactViewed(
  { registration_id, run_id: runId, output_id: outputId }: HomeViewedTarget,
  signal: AbortSignal,
): Promise<void> {
  if (signal.aborted) return;
  const answer = await window.zelu?.routine.markViewed(registration_id, { runId, outputId });
  if (!answer) throw new Error('Routine read receipt unavailable');
  if (!answer.ok && !signal.aborted) throw new Error('Routine read receipt failed');
}
