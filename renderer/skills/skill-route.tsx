/*
 * Connects the skills page to navigation, server data and chat. The skill id in the target decides
 * whether a detail is open, and the sheet query follows from it. The list and the sheet feed the
 * actions controller, and all three go down to the live section as props. Opening and using a
 * skill are tracked here on the way, so the components below know nothing of analytics.
 */
import { useEffect, useMemo, useRef } from 'react';
import { trackMemorySkillOpened, trackMemorySkillUsed } from '../memory/memory-analytics.ts';
import { MemorySection } from '../memory/memory-section.tsx';
import { useServerRoute } from '../server/auth-state.tsx';
import { useStore } from '../store.ts';
import { useSteadyRecord } from '../use-steady-record.ts';
import { chatSuccesses } from '../workspace/chat-successes.ts';
import { useWorkspaceContentTitle } from '../workspace/content-titles.tsx';
import { memoryTargetToWorkspaceTarget } from '../workspace/navigation/targets.ts';
import type { WorkspacePageProps } from '../workspace/page-props.ts';
import { LiveSkillsSection } from './live-skills-section.tsx';
import { createPendingSkillSelection, type SkillCardView } from './skill-views.ts';
import { useSkillActionsController } from './use-skill-actions.ts';
import { useSkillList, useSkillSheet } from './use-skills.ts';

/** The user's skills, or one of them. */
export function SkillRoute({ detailTarget, onOpenRoute, onPrefillChat, onAskZelu }: WorkspacePageProps) {
  // A target of another route counts as no skill, which shows the list.
  const skillId = detailTarget?.routeId === 'memory.skill' ? detailTarget.skillId : undefined;
  const { enabled, locale } = useServerRoute();
  // Keeps the same selection object as long as the id stays the same, so that a render alone
  // doesn't look like a new selection.
  const selected = useMemo(() => (skillId ? createPendingSkillSelection(skillId) : undefined), [skillId]);
  const list = useSkillList({ enabled, locale });
  const sheet = useSkillSheet({ enabled, locale, selected });
  const actions = useSkillActionsController({ selectedSkillId: skillId, list, sheet, onPrefillChat });
  useChangesByChat(skillId, sheet.refresh);
  // The sheet's title counts only once it is ready; until then the pending selection provides what
  // it has.
  const title = sheet.view?.status === 'ready' ? sheet.view.title : selected?.title;
  useWorkspaceContentTitle(skillId ? { routeId: 'memory.skill', skillId } : null, title);

  // These handlers and the controls end up among the dependencies of a layout effect in the live
  // section. Fresh functions on each render would make it set the navigation every time.
  const handlers = useSteadyRecord({
    onSelectSkill({ id }: SkillCardView) {
      trackMemorySkillOpened(id, list.data);
      onOpenRoute(memoryTargetToWorkspaceTarget({ section: 'skills', skillId: id }));
    },
    onAskZelu(id: string, title: string) {
      const view = { page: 'skill_detail', snapshot: { skill_id: id } };
      onAskZelu('', { refer: { quoted_text: title, skill_ids: [id], view } });
    },
  });
  const controls = useSteadyRecord({
    ...actions,
    // Has to come after the spread, as it replaces the controller's own onUseSkill: it tracks the
    // use and then calls the original.
    onUseSkill(id: string, prompt?: string) {
      trackMemorySkillUsed(id);
      actions.onUseSkill(id, prompt);
    },
  });
  return (
    <MemorySection
      section="skills"
      detailActive={skillId !== undefined}
      onOpenRoute={(target) => onOpenRoute(memoryTargetToWorkspaceTarget(target))}
      contentNode={
        <LiveSkillsSection
          listView={list.view}
          sheetView={sheet.view}
          selectedId={skillId}
          selectedTitle={selected?.title}
          controls={enabled ? controls : undefined}
          onRetryList={list.retry}
          onRetrySheet={sheet.retry}
          {...handlers}
        />
      }
    />
  );
}

/** Reads an opened skill again when a chat may have changed it. What was answered before the page opened doesn't count. */
function useChangesByChat(skillId: string | undefined, refresh: () => Promise<unknown>): void {
  const successes = useStore(chatSuccesses);
  // Starts at the count found on opening. If that is 3, nothing is read again until it changes,
  // say to 4.
  const seen = useRef(successes);
  useEffect(() => {
    if (successes === 0 || successes === seen.current) return;
    // Noted even when no skill is open, so that opening one later doesn't trigger a refresh for an
    // old answer.
    seen.current = successes;
    // The query itself tells of a failure.
    if (skillId) void refresh().catch(() => {});
  }, [successes, skillId, refresh]);
}
