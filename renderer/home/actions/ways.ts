import { i18n } from '../../../common/i18n/i18n.ts';
import type { HomeContext } from '../../workspace/ask-zelu.ts';
import type { WorkspaceOpenTarget } from '../../workspace/navigation/targets.ts';
import type { HomeChatOpening, HomeRoutineChatNavigation } from '../chats/navigation.ts';
import type { HomeRoutineMetadata } from '../records.ts';
import type { HomeFeedVisit } from '../visit/visit.ts';

/** Where the home page leads to. */
export interface HomeWays {
  /** Both are null outside the workspace. */
  readonly navigation: Pick<HomeRoutineChatNavigation, 'open'> | null;
  readonly visit: Pick<HomeFeedVisit, 'observe' | 'origin'> | null;
  readonly routines: HomeRoutineMetadata['routines'];
  onOpenRoute(target: WorkspaceOpenTarget): void;
  openMyTodos(): Promise<void>;
}

/** Answers false where no chat can be shown now. */
export async function openHomeChat({ navigation }: HomeWays, opening: HomeChatOpening): Promise<boolean> {
  if (!navigation) throw new Error('Routine Chat navigation unavailable');
  return (await navigation.open(opening)) !== 'unavailable';
}

/** What a chat shows of the routine while it knows nothing of it. */
export function homeContextOf({ routines }: HomeWays, routineId = '', title = i18n.t('forYou.feed.routine')): HomeContext {
  const { name, icon, icon_url } = routines.get(routineId) ?? {};
  return { title: name || title, ...(icon && { icon }), ...(icon_url && { iconUrl: icon_url }) };
}
