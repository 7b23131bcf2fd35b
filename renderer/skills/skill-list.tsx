/*
 * Renders the skills as cards in titled groups, or a state message or skeleton in their place.
 * SkillList settles the status first and reaches the grid only with at least one skill. What
 * concerns the menu passes through it untouched to each card, which reports clicks back together
 * with its own skill. The list keeps no state: which card is pending and whether actions are
 * disabled come from outside.
 */
import type { MouseEvent } from 'react';
import { useTranslation } from 'react-i18next';
import { Spinner } from '../ui/controls/spinner.tsx';
import { EmptyState, LoadFailedState } from '../ui/messages/state-message.tsx';
import { Card } from '../ui/surfaces/card.tsx';
import { CardMenuButton } from '../ui/surfaces/card-menu-button.tsx';
import { SkeletonStack } from '../ui/surfaces/skeleton.tsx';
import { SkillAvatar } from './skill-avatar.tsx';
import styles from './skill-list.module.css';
import type { SkillCardView, SkillListView } from './skill-views.ts';

type OpenMenu = (event: MouseEvent<HTMLButtonElement>, skill: SkillCardView) => void;

interface CardActions {
  /** Something is being done with a skill. */
  actionsDisabled: boolean;
  onOpenMenu: OpenMenu;
}

export interface SkillListProps extends CardActions {
  /**
   * The status is widened to a string because the live section puts in the one that comes out of
   * its transition hook, not the list view's own.
   */
  view: Omit<SkillListView, 'status'> & { readonly status: string };
  /** The skill with which it is done. */
  pendingSkillId: string | undefined;
  onOpenSkill: (skill: SkillCardView) => void;
  onRetry?: () => void;
}

/** The skills in their groups, or why there are none to see. */
export function SkillList({ view: { status, skills, groups }, pendingSkillId, onOpenSkill, onRetry, ...actions }: SkillListProps) {
  const { t } = useTranslation();
  if (status === 'loading') return <SkillSkeleton />;
  if (status === 'error') {
    // Without an onRetry the action is undefined, and the message is given nothing to offer.
    const action = onRetry && { label: t('common.retry'), onClick: onRetry };
    return <LoadFailedState title={t('memory.skills.error.title')} text={t('memory.skills.error.text')} action={action} />;
  }
  if (status === 'unavailable')
    return <EmptyState title={t('memory.skills.unavailable.title')} text={t('memory.skills.unavailable.text')} />;
  // Tested after the other statuses, so that a list which is loading or has failed isn't reported
  // as empty.
  if (skills.length === 0) return <EmptyState title={t('memory.skills.empty.title')} text={t('memory.skills.empty.text')} />;
  // Skills without groups are wrapped in a single group, so one piece of markup serves both cases.
  // Its title is empty, which leaves out the heading.
  return (
    <div className={styles.groups}>
      {(groups.length > 0 ? groups : [{ key: 'all', title: '', skills }]).map((group) => (
        <section key={group.key} className={styles.group}>
          {group.title && <h2>{group.title}</h2>}
          <div className={styles.grid}>
            {group.skills.map((skill) => (
              <LiveSkillCard key={skill.id} skill={skill} pending={skill.id === pendingSkillId} onOpen={onOpenSkill} {...actions} />
            ))}
          </div>
        </section>
      ))}
    </div>
  );
}

interface LiveSkillCardProps extends CardActions {
  skill: SkillCardView;
  /**
   * True for the one card whose id equals pendingSkillId, while actionsDisabled holds for all the
   * cards at once.
   */
  pending: boolean;
  onOpen: (skill: SkillCardView) => void;
}

export function LiveSkillCard({ skill, actionsDisabled, pending, onOpen, onOpenMenu }: LiveSkillCardProps) {
  const { t } = useTranslation();
  const { title, description, activationStatus, hasUnreadDot, sourceLabel, examplePrompt, proficiency } = skill;
  // Anything but 'active' counts as paused, a missing status included.
  const isPaused = activationStatus !== 'active';
  // Missing parts are dropped before joining, so no separator is left over: 'Chat', no prompt and
  // 'High' give 'Chat · High'.
  const meta = [sourceLabel, examplePrompt?.text, proficiency].filter(Boolean);
  // The attributes use undefined instead of false, since React would write data-pending="false"
  // and a selector for the bare attribute would still match. The menu button sits beside the body
  // button because buttons can't be nested. A pending card can still be opened.
  return (
    <Card
      as="article"
      border="none"
      interactive={!pending}
      background={isPaused ? 'transparent' : 'var(--zelu-surface)'}
      elevation={isPaused ? 'none' : 'surface'}
      className={styles.card}
      aria-busy={pending || undefined}
      data-pending={pending || undefined}
      data-skill-paused={isPaused || undefined}
    >
      <button type="button" className={styles.body} onClick={() => onOpen(skill)}>
        <SkillAvatar skill={skill} />
        <span className={styles.title}>
          <span>{title}</span>
          {hasUnreadDot && <span role="img" className={styles.dot} aria-label={t('memory.skills.unread')} />}
        </span>
        {description && <span className={styles.description}>{description}</span>}
      </button>
      {meta.length > 0 && <p className={styles.meta}>{meta.join(' · ')}</p>}
      <CardMenuButton disabled={actionsDisabled} onClick={(event) => onOpenMenu(event, skill)} />
    </Card>
  );
}

/**
 * Serves only as keys; the length sets how many placeholder cards are drawn, here four.
 */
const PLACEHOLDERS = ['a', 'b', 'c', 'd'];

export function SkillSkeleton() {
  return (
    <div className={styles.grid} aria-busy>
      {PLACEHOLDERS.map((key) => (
        <Card key={key} border="none" className={styles.placeholder}>
          <Spinner size={17} />
          <SkeletonStack gap={10} lines={[72, 92].map((share) => ({ width: `${share}%`, height: 12 }))} />
        </Card>
      ))}
    </div>
  );
}
