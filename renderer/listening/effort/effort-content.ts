import type { TFunction } from 'i18next';
import type { ListeningEffort } from '../../../common/services/listening.ts';

/** The effort of a listening as the user reads it. */

export interface EffortLevelEntry {
  readonly id: string;
  readonly title: string;
  /** The short name, for the button. */
  readonly triggerLabel: string;
  /** One sentence that says what the level does. */
  readonly summary: string;
}

export interface EffortModelEntry {
  readonly id: string;
  readonly name: string;
  /** May be empty. */
  readonly costTierLabel: string;
  readonly selected: boolean;
}

export interface ListeningEffortContent {
  readonly levels: readonly EffortLevelEntry[];
  readonly selectedIndex: number;
  readonly defaultIndex: number;
  readonly models: readonly EffortModelEntry[];
  readonly modelName: string;
  /** Another one when the slider is to stand at the selected level again. */
  readonly syncNonce: number;
}

type Level = ListeningEffort['levels'][number];
type Model = ListeningEffort['models'][number] & { readonly costTier?: string };

const LEVELS = ['silent', 'light', 'balanced', 'active'] as const;
const COST_TIERS = ['low', 'medium', 'high'] as const;

/** Nothing where there is nothing to choose. */
export function mapListeningEffortContent(effort: ListeningEffort, syncNonce: number, t: TFunction): ListeningEffortContent | undefined {
  const { levels, effectiveLevel, model } = effort;
  if (levels.length < 2) return undefined;
  const models = mapModels(effort.models, model, t);
  const shown = models.find(({ selected }) => selected) ?? models[effort.models.findIndex(({ isDefault }) => isDefault)] ?? models[0];
  return {
    levels: levels.map((level) => mapLevel(level, t)),
    selectedIndex: Math.max(
      0,
      levels.findIndex(({ id }) => id === effectiveLevel),
    ),
    defaultIndex: Math.max(
      0,
      levels.findIndex(({ isDefault }) => isDefault),
    ),
    models,
    modelName: shown?.name ?? model,
    syncNonce,
  };
}

export function mapLevel({ id, paceSeconds }: Pick<Level, 'id' | 'paceSeconds'>, t: TFunction): EffortLevelEntry {
  const seconds = Math.max(0, Math.trunc(paceSeconds));
  const known = LEVELS.find((level) => level === id);
  if (known) {
    return {
      id,
      title: t(`listening.workspace.aiEffortLevel.${known}.title`),
      triggerLabel: t(`listening.workspace.aiEffortLevel.${known}.trigger`),
      summary: t(`listening.workspace.aiEffortLevel.${known}.summary`, { seconds }),
    };
  }
  const name = humanizeId(id);
  const summary = t(`listening.workspace.aiEffortLevel.${seconds > 0 ? 'custom' : 'silent'}.summary`, { seconds });
  return { id, title: name, triggerLabel: name, summary };
}

export const mapModels = (models: readonly Model[], model: string, t: TFunction): EffortModelEntry[] =>
  models.map(({ id, name, costTier }) => ({ id, name, costTierLabel: mapCostTierLabel(costTier, t), selected: id === model }));

export function mapCostTierLabel(costTier: string | undefined, t: TFunction): string {
  const known = COST_TIERS.find((tier) => tier === costTier);
  return known ? t(`listening.workspace.aiEffortCostTier.${known}`) : '';
}

/** "deep_focus" as "Deep focus". */
function humanizeId(id: string): string {
  const words = id.replace(/[\s_-]+/g, ' ').trim();
  return words.charAt(0).toUpperCase() + words.slice(1);
}
