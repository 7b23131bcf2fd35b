/*
 * Runs what a user does with skills: use, pause, resume, delete, and editing by way of the chat.
 * Actions sent to the service go through `runAlone`, which marks the skill in a store shared by
 * all pages and refuses a second action until the first has ended. Inside it `perform` sends the
 * request, and the caller then refreshes the list or fills the chat before a notice is shown.
 * Failures end in one report, which also reads the list and sheet again. If the account changes
 * meanwhile, the result is dropped without a word.
 */
import { useTranslation } from 'react-i18next';
import { i18n } from '../../common/i18n/i18n.ts';
import { displayText, isRecord, textOf, withoutAbsent } from '../../common/loose-values.ts';
import { zeluAgentSdk } from '../../common/server/runtime.ts';
import { captureRendererException } from '../analytics/analytics.ts';
import { describeRequestFailure } from '../server/describe-failure.ts';
import { queryCache } from '../server/query-cache.ts';
import { revalidateUntilApplied } from '../server/revalidation.ts';
import { AccountStore, useStore } from '../store.ts';
import { confirm } from '../ui/dialogs/alert-queue.ts';
import { notify } from '../ui/notices/notify.ts';
import { useSteadyRecord } from '../use-steady-record.ts';
import type { PrefillChat } from '../workspace/ask-zelu.ts';
import type { SkillItem } from '../workspace/chat-records.ts';
import { useWorkspaceRecordRemoval } from '../workspace/record-removal.tsx';
import { type SkillCardView, type SkillSheetView, skillListHasSkill, skillListStatus } from './skill-views.ts';
import type { useSkillList, useSkillSheet } from './use-skills.ts';

/** What a signed-in user can do with skills. While one thing is done, nothing else is. */
export interface SkillActionControls {
  readonly saving: boolean;
  readonly pendingSkillId: string | undefined;
  readonly onUseSkill: (skillId: string, preferredPrompt?: string) => void;
  readonly onPauseSkill: (skillId: string) => void;
  readonly onResumeSkill: (skillId: string) => void;
  readonly onEditSkillWithZelu: (skillId: string, title: string) => void;
  readonly onDeleteSkill: (skillId: string, title: string) => void;
}

export interface SkillActionsOptions {
  readonly selectedSkillId: string | undefined;
  readonly list: ReturnType<typeof useSkillList>;
  readonly sheet: ReturnType<typeof useSkillSheet>;
  readonly onPrefillChat: PrefillChat;
}

/**
 * `listedSkill` and `openedSkill` may both be missing, for instance when the list hasn't loaded;
 * the title then falls back to a general word.
 */
interface SkillSources {
  readonly skillId: string;
  readonly command: string;
  readonly listedSkill?: SkillCardView;
  readonly openedSkill?: SkillSheetView;
}

/** The skill as the composer shows it. */
export function createChatSkillSelection({ skillId, command, listedSkill, openedSkill }: SkillSources): SkillItem {
  // What the opened sheet tells goes before the card in the list, field by field, so an icon can
  // come from the card although the title comes from the sheet.
  return withoutAbsent<SkillItem>({
    id: skillId,
    title: openedSkill?.title || listedSkill?.title || i18n.t('memory.kind.skill'),
    command,
    icon: openedSkill?.icon ?? listedSkill?.icon,
    iconUrl: openedSkill?.iconUrl ?? listedSkill?.iconUrl,
  });
}

/** A service that hangs must keep neither the skills busy nor a question open for ever. */
const REQUEST = { timeoutMs: 30_000 };

/** The skill with which something is being done, on whatever page. */
const pendingSkill = new AccountStore<string | undefined>(undefined);

async function perform(skill_id: string, action: 'use' | 'pause' | 'resume' | 'delete', confirmed?: true) {
  // Taken before the request, so that it speaks for the account that sent it and not for the one
  // signed in when the answer comes.
  const { isCurrent } = pendingSkill;
  const answer: unknown = await zeluAgentSdk.memory.skillAction({ skill_id, action, ...(confirmed && { confirmed }) }, REQUEST);
  // Throwing keeps the callers from going on, for instance from putting this command into another
  // user's chat. `runAlone` swallows the error, since its own check fails too.
  if (!isCurrent()) throw new Error('The user has gone');
  queryCache.noteChange();
  // An answer of another shape counts as empty: the callers then use their own notice, or look
  // elsewhere for the command.
  const result = isRecord(answer) && isRecord(answer.result) ? answer.result : {};
  return { message: displayText(result.message), command: textOf(result.slash_command) };
}

/** `run` answers what to tell the user. Who has signed in meanwhile hears of nothing. */
async function runAlone(skillId: string, run: () => Promise<string | undefined>): Promise<void> {
  // There is no await between this check and the `set` below, so of two calls made in a row only
  // the first gets through. The second ends quietly, without an error.
  if (pendingSkill.getSnapshot() !== undefined) return;
  const { isCurrent } = pendingSkill;
  pendingSkill.set(skillId);
  try {
    const notice = await run();
    if (notice && isCurrent()) notify.success(notice);
  } catch (failure) {
    if (isCurrent()) throw failure;
  } finally {
    // Runs after success and failure alike, or the skills would stay busy. Without the check, a
    // late answer could clear the mark of an action that the next user has begun.
    if (isCurrent()) pendingSkill.set(undefined);
  }
}

export function useSkillActionsController({ selectedSkillId, list, sheet, onPrefillChat }: SkillActionsOptions): SkillActionControls {
  const { t } = useTranslation();
  const removeRecord = useWorkspaceRecordRemoval();
  const pendingSkillId = useStore(pendingSkill);

  const reportFailure = (failure: unknown, error_origin: string) => {
    captureRendererException(failure, { error_origin });
    const description = describeRequestFailure(failure) || t('memory.skills.notice.actionFailedDetail');
    notify.error(t('memory.skills.notice.actionFailed'), { description });
    // It may have been done all the same, or another device has changed the skill meanwhile.
    list.retry();
    sheet.retry();
  };

  const setActive = (skillId: string, action: 'pause' | 'resume', status: string, notice: string) =>
    runAlone(skillId, async () => {
      const { message } = await perform(skillId, action);
      // The notice waits until the list shows the new status, so that the user isn't told "paused"
      // beside a card that still says active.
      await revalidateUntilApplied(list.refresh, (data) => skillListStatus(data, skillId) === status);
      // Any answer will do for the sheet, as the list has already shown the change. It is read
      // again only when it shows this very skill.
      if (skillId === selectedSkillId) await revalidateUntilApplied(sheet.refresh, () => true);
      return message || notice;
    }).catch((failure: unknown) => reportFailure(failure, `skill-${action}`));

  const use = (skillId: string, preferredPrompt = '') =>
    runAlone(skillId, async () => {
      const answer = await perform(skillId, 'use');
      const listedSkill = list.view.skills.find(({ id }) => id === skillId);
      // The fallback is the slash command that the list gave for this skill, kept in its
      // `examplePrompt`.
      const command = answer.command || listedSkill?.examplePrompt?.text.trim();
      if (!command) throw new Error(t('memory.skills.notice.useMissingCommand'));
      // The sheet may show another skill, whose title and icon must not go with this command.
      const openedSkill = sheet.view?.skillId === skillId ? sheet.view : undefined;
      const selectedSkill = createChatSkillSelection({ skillId, command, listedSkill, openedSkill });
      // '/a' with ' Lisbon ' gives '/a Lisbon'. Without a prompt the draft is '/a ' and keeps the
      // space.
      onPrefillChat(`${command} ${preferredPrompt.trim()}`, { selectedSkill });
      list.retry();
      // No notice: the filled chat is the sign that it worked.
      return undefined;
    }).catch((failure: unknown) => reportFailure(failure, 'skill-use'));

  // Unlike `setActive` and `use` it doesn't catch, so a failure rejects the promise that the
  // question waits on, and `askToDelete` reports it.
  const deleteNow = (skillId: string) =>
    runAlone(skillId, async () => {
      const { message } = await perform(skillId, 'delete', true);
      await revalidateUntilApplied(list.refresh, (data) => !skillListHasSkill(data, skillId));
      // Comes after the list has lost the skill, so a failed delete removes no record.
      removeRecord({ routeId: 'memory.skill', skillId });
      return message || t('memory.skills.notice.deleted');
    });

  const askToDelete = (skillId: string, title: string) =>
    confirm({
      title: t('memory.skills.delete.title', { title }),
      description: t('memory.skills.delete.description'),
      confirmLabel: t('common.delete'),
      cancelLabel: t('common.cancel'),
      tone: 'danger',
      action: () => deleteNow(skillId),
    }).catch((failure: unknown) => reportFailure(failure, 'skill-delete'));

  return useSteadyRecord<SkillActionControls>({
    saving: pendingSkillId !== undefined,
    pendingSkillId,
    onUseSkill: (skillId, preferredPrompt) => void use(skillId, preferredPrompt),
    onPauseSkill: (skillId) => void setActive(skillId, 'pause', 'paused', t('memory.skills.notice.paused')),
    onResumeSkill: (skillId) => void setActive(skillId, 'resume', 'active', t('memory.skills.notice.resumed')),
    // Just fills the chat with a reference to the skill. It sends no action and so doesn't take
    // the mark that keeps others waiting.
    onEditSkillWithZelu: (skillId, title) => {
      onPrefillChat('', { referenceTitle: title, refer: { skill_edit_id: skillId } });
    },
    onDeleteSkill: (skillId, title) => {
      // Spares the user a question whose answer would be ignored. `runAlone` checks again after
      // the consent, as another action may have begun while the question was open.
      if (pendingSkillId === undefined) void askToDelete(skillId, title);
    },
  });
}
