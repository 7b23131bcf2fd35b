import type { ParseKeys } from 'i18next';
import type { LucideProps } from 'lucide-react';
import Atom from 'lucide-react/icons/atom';
import Brain from 'lucide-react/icons/brain';
import Camera from 'lucide-react/icons/camera';
import CircleUserRound from 'lucide-react/icons/circle-user-round';
import File from 'lucide-react/icons/file';
import FileText from 'lucide-react/icons/file-text';
import Hash from 'lucide-react/icons/hash';
import House from 'lucide-react/icons/house';
import Lightbulb from 'lucide-react/icons/lightbulb';
import MessageCirclePlus from 'lucide-react/icons/message-circle-plus';
import Route from 'lucide-react/icons/route';
import SquareCheck from 'lucide-react/icons/square-check';
import Users from 'lucide-react/icons/users';
import type { ComponentType } from 'react';
import { RecapIcon } from '../../ui/images/glyphs.tsx';
import type { WorkspaceRouteId, WorkspaceTopRouteId } from './targets.ts';

/** What the places of the workspace are called, how they look, and which of them the sidebar lists. */

export const routeLabelKeys = {
  'for-you': 'navigation.primary.forYou.label',
  sidekick: 'navigation.primary.sidekick.label',
  memory: 'navigation.memory.label',
  'memory.listening-recap': 'navigation.memory.listeningRecap.label',
  'memory.topic': 'navigation.memory.topic.label',
  'memory.file': 'navigation.memory.file.label',
  'memory.people': 'navigation.memory.people.label',
  'memory.skill': 'navigation.memory.skill.label',
  'memory.about-you': 'navigation.memory.aboutYou.label',
  chat: 'navigation.chat.label',
} as const satisfies Record<WorkspaceTopRouteId, ParseKeys>;

export const getNavigationRouteLabelKey = (id: string): ParseKeys | undefined =>
  Object.entries(routeLabelKeys).find(([route]) => route === id)?.[1];

interface NavigationPlace {
  readonly id: WorkspaceTopRouteId;
  readonly labelKey: ParseKeys;
  readonly descriptionKey: ParseKeys;
}

export type PrimaryNavigationEntry = NavigationPlace & { readonly route: WorkspaceTopRouteId } & (
    | { readonly kind: 'route' }
    | { readonly kind: 'group'; readonly children: readonly NavigationPlace[] }
  );

/** In the order of the sidebar and of the number shortcuts. */
export const primaryNavigationEntries: readonly PrimaryNavigationEntry[] = [
  {
    id: 'for-you',
    kind: 'route',
    route: 'for-you',
    labelKey: routeLabelKeys['for-you'],
    descriptionKey: 'navigation.primary.forYou.description',
  },
  {
    id: 'sidekick',
    kind: 'route',
    route: 'sidekick',
    labelKey: routeLabelKeys.sidekick,
    descriptionKey: 'navigation.primary.sidekick.description',
  },
  {
    id: 'memory',
    kind: 'group',
    route: 'memory',
    labelKey: routeLabelKeys.memory,
    descriptionKey: 'navigation.memory.description',
    children: [
      {
        id: 'memory.listening-recap',
        labelKey: routeLabelKeys['memory.listening-recap'],
        descriptionKey: 'navigation.memory.listeningRecap.description',
      },
      { id: 'memory.file', labelKey: routeLabelKeys['memory.file'], descriptionKey: 'navigation.memory.file.description' },
    ],
  },
];

/** Glyphs of the kit's icon set. Each takes the properties of `iconStroke`. */
export const workspaceRouteIcons: Readonly<Record<WorkspaceRouteId, ComponentType<LucideProps>>> = {
  'for-you': House,
  task: SquareCheck,
  sidekick: Route,
  memory: Brain,
  'memory.listening-recap': RecapIcon,
  recap: RecapIcon,
  'recap-list': RecapIcon,
  'memory.topic': Hash,
  'memory.about-you': CircleUserRound,
  'memory.file': File,
  'memory.people': Users,
  'memory.skill': Atom,
  resource: FileText,
  'my-todos': FileText,
  capture: Camera,
  insight: Lightbulb,
  'insight-list': Lightbulb,
  chat: MessageCirclePlus,
};

/** So many avatars of active routines stand beside the sidebar's entry for routines. */
export const SHOWN = 3;

export const MAX_SIDEBAR_SHORTCUTS = 9;

/** The places that the modifier opens together with 1, 2, 3 and so on. */
export const sidebarShortcutRouteIds = (): WorkspaceTopRouteId[] =>
  primaryNavigationEntries
    .flatMap((entry) => [entry.route, ...(entry.kind === 'group' ? entry.children.map(({ id }) => id) : [])])
    .slice(0, MAX_SIDEBAR_SHORTCUTS);
