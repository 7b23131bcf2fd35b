import { createContext, type ReactNode, useContext, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useContextMenu } from '../ui/menus/context-menu.tsx';
import { PageHeader } from '../ui/surfaces/page-header.tsx';
import { DetailPageActions, type DetailPageActionsProps } from '../ui/workspace/detail-page-actions.tsx';
import type { MemoryPageTarget, MemorySection as Section } from '../workspace/navigation/targets.ts';

/** Stands in for the frame of the memory's pages until that has landed. */

type Nav = { readonly level: 'list' } | ({ readonly level: 'detail'; readonly title: string } & DetailPageActionsProps);

interface Frame {
  readonly setNav: (nav: Nav) => void;
  readonly openMenu: ReturnType<typeof useContextMenu>['open'];
}

const FrameContext = createContext<Frame>({ setNav: () => {}, openMenu: () => {} });
export const useMemorySection = (): Frame => useContext(FrameContext);

export interface MemorySectionProps {
  section: Section;
  detailActive?: boolean;
  contentNode: ReactNode;
  onOpenRoute?: (target: MemoryPageTarget) => void;
}

export function MemorySection({ detailActive, contentNode }: MemorySectionProps) {
  const { t } = useTranslation();
  const [nav, setNav] = useState<Nav>({ level: 'list' });
  const { open, node } = useContextMenu();
  const value = useMemo(() => ({ setNav, openMenu: open }), [open]);
  const column = { maxWidth: detailActive ? 680 : 820, margin: '0 auto', padding: '32px 24px 64px' };
  return (
    <FrameContext value={value}>
      <div style={{ height: '100%', overflowY: 'auto' }} data-memory-directory={!detailActive || undefined}>
        {!detailActive && <PageHeader title={t('memory.section.skills')} />}
        {detailActive && nav.level === 'detail' && <DetailPageActions {...nav} />}
        <div style={column}>{contentNode}</div>
      </div>
      {node}
    </FrameContext>
  );
}
