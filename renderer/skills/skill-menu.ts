/*
 * Turns what is allowed for a skill into the entries of a context menu. Apart from opening, an
 * entry needs both a permission in the actions and the controls that carry it out. Cards and the
 * opened skill share this function and so offer the same actions in the same order.
 */
import BookOpen from 'lucide-react/icons/book-open';
import MessageSquareText from 'lucide-react/icons/message-square-text';
import Pause from 'lucide-react/icons/pause';
import Play from 'lucide-react/icons/play';
import RotateCcw from 'lucide-react/icons/rotate-ccw';
import Trash from 'lucide-react/icons/trash-2';
import { i18n } from '../../common/i18n/i18n.ts';
import type { ContextMenuItem } from '../ui/menus/context-menu.tsx';
import { NO_SKILL_ACTIONS, type SkillActions } from './skill-views.ts';
import type { SkillActionControls } from './use-skill-actions.ts';

export interface SkillMenuOptions {
  readonly skillId: string;
  readonly title: string;
  readonly actions?: SkillActions;
  /**
   * Disables the entries but doesn't remove them, so the menu keeps its shape while an action
   * runs.
   */
  readonly busy: boolean;
  readonly controls?: SkillActionControls;
  readonly onOpen?: () => void;
}

/** All that can be done with a skill. */
export function buildSkillActionMenu({
  skillId,
  title,
  actions = NO_SKILL_ACTIONS,
  busy: disabled,
  controls,
  onOpen,
}: SkillMenuOptions): ContextMenuItem[] {
  // This is a plain function and can't call the translation hook. The labels keep the language of
  // the moment in which the menu is built.
  const { t } = i18n;
  const items: ContextMenuItem[] = [];
  if (onOpen) items.push({ label: t('memory.action.open'), icon: BookOpen, disabled, onClick: onOpen });
  if (!controls) return items;
  const { onUseSkill, onPauseSkill, onResumeSkill, onEditSkillWithZelu, onDeleteSkill } = controls;
  // Passes the id alone; a prompt goes along only when an example on the sheet is used.
  if (actions.use) items.push({ label: t('memory.skills.action.use'), icon: Play, disabled, onClick: () => onUseSkill(skillId) });
  if (actions.pause) items.push({ label: t('common.pause'), icon: Pause, disabled, onClick: () => onPauseSkill(skillId) });
  if (actions.resume) items.push({ label: t('common.resume'), icon: RotateCcw, disabled, onClick: () => onResumeSkill(skillId) });
  if (actions.edit) {
    const onClick = () => onEditSkillWithZelu(skillId, title);
    items.push({ label: t('memory.skills.action.editWithZelu'), icon: MessageSquareText, disabled, onClick });
  }
  if (!actions.delete) return items;
  const onClick = () => onDeleteSkill(skillId, title);
  // Deleting is set apart only from something above it. With use and delete allowed, the menu is
  // use, divider, delete; with delete alone there is no divider.
  const divider = items.length > 0 ? [{ divider: true } as const] : [];
  return [...items, ...divider, { label: t('common.delete'), icon: Trash, danger: true, disabled, onClick }];
}
