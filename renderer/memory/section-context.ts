import { createContext, type ReactNode, useContext } from 'react';
import type { FileListItem } from '../files/file-list.ts';
import type { OverviewPeople } from '../people/overview/overview-people.tsx';
import type { useContextMenu } from '../ui/menus/context-menu.tsx';
import type { DetailPageActionsProps } from '../ui/workspace/detail-page-actions.tsx';
import type { MemoryPageTarget, MemorySection } from '../workspace/navigation/targets.ts';
import type { MemorySectionData } from './memory-data.ts';

/** What the frame of the memory's pages and the views inside it have to say to each other. */

/** A view shows a list, or a record with tools. */
export type MemoryNav =
  | { readonly level: 'list' }
  | ({
      readonly level: 'detail';
      readonly title: string;
      /** Tools of its own, which stand first. */
      readonly actions?: ReactNode;
      /** The record is as high as the page and scrolls by itself. */
      readonly fillHeight?: boolean;
    } & Omit<DetailPageActionsProps, 'children'>);

export interface RecentRecaps {
  readonly files: readonly FileListItem[];
  readonly loading: boolean;
  readonly error: boolean;
  readonly onRetry: () => void;
  readonly onOpen: (file: FileListItem) => void;
}

export interface MemorySectionValue {
  readonly data: MemorySectionData;
  readonly section: MemorySection;
  readonly openSection: (section: MemorySection) => void;
  readonly openTarget: (target: MemoryPageTarget) => void;
  /** Call it in a layout effect, with a record that stays the same until something in it changes. */
  readonly setNav: (nav: MemoryNav) => void;
  readonly openMenu: ReturnType<typeof useContextMenu>['open'];
  /** Only the overview loads something here, and shows recaps and people. */
  readonly loading: boolean;
  readonly recentRecaps?: RecentRecaps;
  readonly people?: OverviewPeople;
}

export const MemorySectionContext = createContext<MemorySectionValue | null>(null);

export function useMemorySection(): MemorySectionValue {
  const value = useContext(MemorySectionContext);
  if (!value) throw new Error('useMemorySection must be used inside <MemorySection>');
  return value;
}
