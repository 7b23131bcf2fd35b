import { asWord } from '../../common/loose-values.ts';
import type {
  FetchRoutineLibraryResponse,
  ListRoutinesResponse,
  RoutineEntry,
  RoutineLibraryTemplate,
  RoutineTemplate,
} from '../../common/services/routine/routine.ts';

/** Routines as the pages work on them. In the pages' words a routine is a "sidekick". */

export type SidekickStatus = 'draft' | 'active' | 'paused' | 'closed';

export interface SidekickEntry {
  readonly id: string;
  readonly name: string;
  readonly goal: string;
  readonly tagline?: string;
  readonly icon: string;
  /** Empty for none. */
  readonly iconUrl: string;
  readonly status: SidekickStatus;
  readonly isBuiltin: boolean;
  readonly createdAt: number;
  readonly updatedAt: number;
  readonly lastRunAt: number | null;
  /** When it runs, in words; empty for one that runs while the user listens. */
  readonly triggerText: string;
  readonly nextRunAt?: number | null;
  /** It has outputs that the user hasn't seen. */
  readonly hasUpdate?: boolean;
  /** Not set where the service doesn't say: whoever knows it keeps what it knew. */
  readonly shared?: boolean;
}

export interface SidekickTemplate {
  readonly id: string;
  readonly name: string;
  readonly goal: string;
  readonly tagline: string;
  readonly icon: string;
  readonly iconUrl: string;
  readonly seedMessage: string;
  readonly triggerText: string;
  /** The user's routine that was made from it. */
  readonly routineId?: string | null;
  readonly library?: SidekickTemplateLibrary;
}

/** What only the library says of a template. */
export interface SidekickTemplateLibrary {
  readonly categoryId: string;
  readonly reads: string;
  /** "chat" where the assistant has to ask something first. */
  readonly enableMode: 'template' | 'chat';
  readonly samples: readonly SidekickTemplateSample[];
}

export const SAMPLE_KINDS = ['message', 'doc', 'watch', 'live_tip'] as const;

/** An example of what the routine brings. */
export interface SidekickTemplateSample {
  readonly kind: (typeof SAMPLE_KINDS)[number];
  readonly when: string;
  readonly markdown: string;
  readonly imageUrl: string;
}

export interface SidekickCategory {
  readonly id: string;
  readonly name: string;
}

export interface SidekickList {
  readonly sidekicks: readonly SidekickEntry[];
  readonly templates: readonly SidekickTemplate[];
}

export interface SidekickLibrary {
  readonly categories: readonly SidekickCategory[];
  readonly templates: readonly SidekickTemplate[];
}

const STATUSES: readonly string[] = ['draft', 'active', 'paused', 'closed'] satisfies SidekickStatus[];

export const routineStatus = (value: string): SidekickStatus => (STATUSES.includes(value) ? (value as SidekickStatus) : 'draft');

export function routineEntry(record: RoutineEntry | undefined): SidekickEntry {
  if (!record?.id) throw new Error('Routine detail did not include a Routine');
  const { id, name, goal, tagline, icon, iconUrl, status, isBuiltin, triggerText, unviewed, shared } = record;
  return {
    id,
    name,
    goal,
    tagline,
    icon,
    iconUrl,
    status: routineStatus(status),
    isBuiltin,
    createdAt: record.createdAt ?? 0,
    updatedAt: record.updatedAt ?? 0,
    lastRunAt: record.lastRunAt ?? null,
    triggerText,
    nextRunAt: record.nextRunAt ?? null,
    hasUpdate: unviewed,
    ...(shared !== undefined && { shared }),
  };
}

const listTemplate = ({ templateId, name, goal, tagline, icon, iconUrl, triggerText }: RoutineTemplate): SidekickTemplate => ({
  id: templateId,
  name,
  goal,
  tagline,
  icon,
  iconUrl,
  seedMessage: '',
  triggerText,
});

export function normalizeRoutineList({ routines, templates }: ListRoutinesResponse): SidekickList {
  return { sidekicks: routines.map(routineEntry), templates: templates.map(listTemplate) };
}

function libraryTemplate(template: RoutineLibraryTemplate): SidekickTemplate {
  const { templateId, name, tagline, icon, iconUrl, seedMessage, triggerText, routineId } = template;
  const { category, reads, enableMode, samples } = template;
  return {
    ...{ id: templateId, name, goal: '', tagline, icon, iconUrl, seedMessage, triggerText },
    routineId: routineId || null,
    library: {
      categoryId: category,
      reads,
      enableMode: enableMode === 'template' ? 'template' : 'chat',
      samples: samples.flatMap(({ kind: word, when, markdown, imageUrl }) => {
        const kind = asWord(word, SAMPLE_KINDS);
        return kind && markdown ? [{ kind, when, markdown, imageUrl }] : [];
      }),
    },
  };
}

export function normalizeRoutineLibrary({ categories, templates }: FetchRoutineLibraryResponse): SidekickLibrary {
  return { categories: categories.map(({ id, name }) => ({ id, name })), templates: templates.map(libraryTemplate) };
}
