/*
 * Asks the user, sends a rename or a deletion to the service, and then brings the list and the
 * open page in line with it. Each action describes its request, its local change and its check of
 * the list as a Write, and one shared function runs these under a time limit. Failures of the
 * request end in a notice, while trouble with the list afterwards is passed over. Which topic is
 * open is looked up at each step instead of being fixed at the start.
 */
import { useTranslation } from 'react-i18next';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { captureRendererException } from '../../analytics/analytics.ts';
import { runConvergingMutation } from '../../server/converging-mutation.ts';
import { describeRequestFailure } from '../../server/describe-failure.ts';
import { currentUser } from '../../store.ts';
import { confirm, isZeluAlertActionTimeoutError, promptText, runActionWithTimeout, runAlertAction } from '../../ui/dialogs/alert-queue.ts';
import { notify } from '../../ui/notices/notify.ts';
import { useLatest } from '../../use-latest.ts';
import { useWorkspaceRecordRemoval } from '../../workspace/record-removal.tsx';
import { trackMemoryTopicEdited } from '../memory-analytics.ts';
import { listedTopicTitle, type useTopicList } from './use-topic-list.ts';

/** After this time the user is let go on, whatever the connection does. */
const WRITE_LIMIT_MS = 30_000;

type Action = 'rename' | 'delete';

export interface TopicActionOptions {
  readonly enabled: boolean;
  /** The topic that is open. */
  readonly topicId: string | undefined;
  readonly list: Pick<ReturnType<typeof useTopicList>, 'refresh' | 'removeTopic' | 'renameTopic'>;
  readonly onRenamed: (title: string) => void;
  readonly refreshDetail: () => Promise<unknown>;
}

/**
 * What differs between the two actions: run sends the request, show changes what is on the screen,
 * and isApplied tells from an answer of the list whether the service's own list agrees by now.
 */
interface Write {
  readonly run: () => Promise<unknown>;
  readonly show: () => void;
  readonly isApplied: (list: unknown) => boolean;
}

/** Renames and forgets topics. */
export function useTopicEntityActions({ enabled, topicId, list, onRenamed, refreshDetail }: TopicActionOptions) {
  const { t } = useTranslation();
  const removeRecord = useWorkspaceRecordRemoval();
  // The user may have gone on while the service was writing.
  const openId = useLatest(topicId);

  const reportTopicActionError = (action: Action, failure: unknown) => {
    captureRendererException(failure, { error_origin: 'topic-action' });
    // Running out of time is told as a network error, since such a failure has no answer of the
    // service to describe.
    const detail = isZeluAlertActionTimeoutError(failure) ? t('auth.error.network') : describeRequestFailure(failure);
    notify.error(
      t(action === 'rename' ? 'memory.topic.renameFailed' : 'memory.topic.deleteFailed', { detail: detail || t('common.unknownError') }),
    );
  };

  /** Writes, and waits until the list shows it. Only the write itself can fail. */
  const write = async (id: string, action: Action, { run, show, isApplied }: Write) => {
    // Taken before the request goes out, so that show can be skipped if another user is there when
    // the answer comes.
    const isSameUser = currentUser();
    // Tells a request that failed from one that went through before the list was slow or failed;
    // the catch below depends on it.
    let isWritten = false;
    const mutation = async () => {
      await run();
      isWritten = true;
      // Comes after the request, so an edit that the service refused isn't counted.
      trackMemoryTopicEdited({ topicId: id, action, fromDetail: openId.current === id });
    };
    const applyLocalProjection = () => {
      if (isSameUser()) show();
    };
    const converge = () => runConvergingMutation({ mutation, applyLocalProjection, revalidate: list.refresh, isApplied });
    try {
      await runActionWithTimeout(converge, WRITE_LIMIT_MS);
    } catch (failure) {
      // Once written, a timeout or a failed read of the list is swallowed and the caller goes on
      // as after a success. Otherwise the failure is thrown on, and the caller's catch reports it.
      if (!isWritten) throw failure;
    }
  };

  const forgetTopic = async (id: string, title: string) => {
    if (!enabled || !id) return;
    const forget = () =>
      write(id, 'delete', {
        run: () => zeluServerSdk.topic.delete({ topic_id: id }),
        show() {
          removeRecord({ routeId: 'memory.topic', topicId: id });
          list.removeTopic(id);
        },
        // No title in the answer is taken to mean that the topic is no longer listed.
        isApplied: (page) => listedTopicTitle(page, id) === undefined,
      });
    await confirm({
      title: t('memory.topic.confirmForget', { title: title.trim() || t('memory.topic.thisTopic') }),
      confirmLabel: t('memory.topic.action.forget'),
      cancelLabel: t('common.cancel'),
      tone: 'danger',
      action: forget,
    }).catch((failure: unknown) => reportTopicActionError('delete', failure));
  };

  const renameTopic = async (id: string, currentTitle: string) => {
    if (!enabled || !id) return;
    const title = await promptText({
      title: t('memory.topic.prompt.rename'),
      placeholder: t('memory.kind.topic'),
      defaultValue: currentTitle.trim(),
      confirmLabel: t('common.save'),
      cancelLabel: t('common.cancel'),
    });
    // Ends here when the prompt gives no title or the one the topic has already; “Lisbon ” for
    // “Lisbon” sends nothing.
    if (!title || title === currentTitle.trim()) return;
    const rename = async () => {
      await write(id, 'rename', {
        run: () => zeluServerSdk.topic.rename({ topic_id: id, title }),
        show() {
          list.renameTopic(id, title);
          // If the user has opened another topic meanwhile, the new title must not be put on that
          // one.
          if (openId.current === id) onRenamed(title);
        },
        // A topic that the answer doesn't list counts as done too. Waiting for its new title there
        // could go on until the time limit.
        isApplied: (page) => [undefined, title].includes(listedTopicTitle(page, id)),
      });
      // The query itself tells of a failure.
      if (openId.current === id) void refreshDetail().catch(() => {});
    };
    // The prompt has been answered by now, so the write gets an alert of its own, which stays open
    // while the service is working.
    await runAlertAction({
      title: t('memory.topic.alert.rename.title'),
      description: t('memory.topic.alert.rename.detail', { title }),
      action: rename,
    }).catch((failure: unknown) => reportTopicActionError('rename', failure));
  };

  return { renameTopic, forgetTopic };
}
