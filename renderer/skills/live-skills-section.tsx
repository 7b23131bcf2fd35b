/*
 * Shows either the list of skills or one opened skill, and keeps the navigation of the surrounding
 * memory section in step with it. The selectedId alone decides which of the two it is. The sheet
 * supplies the details once it has them, and until then the list entry fills in the title and the
 * actions.
 */
import { useLayoutEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { useMemorySection } from '../memory/section-context.ts';
import { useMemoryBodyStatus } from '../ui/transitions/body-status.ts';
import { CrossFade } from '../ui/transitions/cross-fade.tsx';
import { SkillList } from './skill-list.tsx';
import { buildSkillActionMenu } from './skill-menu.ts';
import { SkillSheetDetail } from './skill-sheet.tsx';
import { createEmptySkillSheetView, type SkillCardView, type SkillListView, type SkillSheetView } from './skill-views.ts';
import type { SkillActionControls } from './use-skill-actions.ts';

export interface LiveSkillsSectionProps {
  listView: SkillListView;
  sheetView: SkillSheetView | undefined;
  selectedId: string | undefined;
  selectedTitle?: string;
  onSelectSkill: (skill: SkillCardView) => void;
  /** Nothing can be done with skills without them. */
  controls?: SkillActionControls;
  onRetryList: () => void;
  onRetrySheet: () => void;
  onAskZelu?: (skillId: string, title: string) => void;
}

/** The list of skills, or the one that is opened. */
export function LiveSkillsSection(props: LiveSkillsSectionProps) {
  const { listView, sheetView, selectedId, selectedTitle, controls, onRetrySheet } = props;
  const listed = listView.skills.find(({ id }) => id === selectedId);
  // Called before the early return below, because hooks have to run in the same order on every
  // render.
  useFrame(props, listed);
  if (!selectedId) return <Skills {...props} />;
  const view = sheetView ?? createEmptySkillSheetView('loading', selectedTitle ?? listed?.title, selectedId);
  return <SkillSheetDetail view={view} controls={controls} onRetry={onRetrySheet} />;
}

/** Tells the frame what it shows, and gives it the tools of an opened skill. */
function useFrame({ sheetView, selectedId, selectedTitle, controls, onAskZelu }: LiveSkillsSectionProps, listed?: SkillCardView): void {
  const { t } = useTranslation();
  const { setNav } = useMemorySection();
  // An empty title falls through as well, not just a missing one. With '' from the sheet, no
  // selectedTitle and 'Notes' in the list, the result is 'Notes'.
  const title = sheetView?.title || selectedTitle || listed?.title || t('memory.kind.skill');
  // A sheet that is still loading or has failed doesn't decide what is allowed; the list entry
  // does, if there is one.
  const actions = sheetView?.status === 'ready' ? sheetView.actions : listed?.actions;
  const busy = controls?.saving ?? false;
  // A layout effect runs before the browser paints, so the frame isn't left a moment behind the
  // content. The controls and onAskZelu are dependencies and must keep their identity between
  // renders, or the navigation is set anew each time.
  useLayoutEffect(() => {
    if (!selectedId) return setNav({ level: 'list' });
    const menu = buildSkillActionMenu({ skillId: selectedId, title, actions, busy, controls });
    setNav({ level: 'detail', title, menu, ...(onAskZelu && { askZelu: { onClick: () => onAskZelu(selectedId, title) } }) });
  }, [setNav, selectedId, title, actions, busy, controls, onAskZelu]);
}

function Skills({ listView, onSelectSkill, controls, onRetryList }: LiveSkillsSectionProps) {
  const { openMenu } = useMemorySection();
  const status = useMemoryBodyStatus(listView.status, listView.skills.length > 0);
  const busy = controls?.saving ?? false;
  return (
    <CrossFade phaseKey={status}>
      {status !== 'pending' && (
        <SkillList
          view={{ ...listView, status }}
          actionsDisabled={busy}
          pendingSkillId={controls?.pendingSkillId}
          onOpenSkill={onSelectSkill}
          onRetry={onRetryList}
          onOpenMenu={(event, skill) => {
            // Unlike the menu of the opened skill, this one gets an onOpen and so starts with an
            // entry for opening.
            const { id: skillId, title, actions } = skill;
            openMenu(event, buildSkillActionMenu({ skillId, title, actions, busy, controls, onOpen: () => onSelectSkill(skill) }));
          }}
        />
      )}
    </CrossFade>
  );
}
