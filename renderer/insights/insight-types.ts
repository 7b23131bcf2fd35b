import type { ParseKeys } from 'i18next';
import type { LucideProps } from 'lucide-react';
import Eye from 'lucide-react/icons/eye';
import Lightbulb from 'lucide-react/icons/lightbulb';
import WandSparkles from 'lucide-react/icons/wand-sparkles';
import type { ComponentType } from 'react';
import { i18n } from '../../common/i18n/i18n.ts';
import { lookUp } from '../../common/loose-values.ts';

/** What is known of each type of insight. Servers may send others: these look neutral and are called what the server calls them. */

export interface InsightTone {
  readonly accent: string;
  readonly background: string;
}

interface InsightType {
  readonly labelKey: ParseKeys;
  readonly tone: InsightTone;
  readonly icon: ComponentType<LucideProps>;
  readonly iconName: string;
  /** What the analytics call it. */
  readonly reportedAs: string;
}

const tone = (colour: 'blue' | 'orange' | 'violet'): InsightTone => ({
  accent: `var(--zelu-color-${colour}-600)`,
  background: `var(--zelu-color-${colour}-50)`,
});

/** In the order of their tabs. */
const INSIGHT_TYPES: Readonly<Record<string, InsightType>> = {
  deep_think: {
    labelKey: 'forYou.insightDetail.type.deepThink',
    tone: tone('blue'),
    icon: Lightbulb,
    iconName: 'lightbulb',
    reportedAs: 'deep_think',
  },
  next_direction: {
    labelKey: 'forYou.insightDetail.type.nextActions',
    tone: tone('orange'),
    icon: WandSparkles,
    iconName: 'wand-sparkles',
    reportedAs: 'next_direction',
  },
  signals: {
    labelKey: 'forYou.insightDetail.type.signals',
    tone: tone('violet'),
    icon: Eye,
    iconName: 'eye',
    reportedAs: 'signals',
  },
};

const NEUTRAL_TONE: InsightTone = {
  accent: 'var(--zelu-color-zinc-500)',
  background: 'color-mix(in srgb, var(--zelu-color-zinc-500) 8%, transparent)',
};

export const INSIGHT_TYPE_ORDER: readonly string[] = Object.keys(INSIGHT_TYPES);

export const insightToneForType = (type: string): InsightTone => lookUp(INSIGHT_TYPES, type)?.tone ?? NEUTRAL_TONE;
export const insightIconForType = (type: string): ComponentType<LucideProps> => lookUp(INSIGHT_TYPES, type)?.icon ?? Lightbulb;
export const insightIconName = (type: string): string => lookUp(INSIGHT_TYPES, type)?.iconName ?? 'lightbulb';

/** The known types have a name in the user's language, the others only what the server calls them. */
export function insightTypeLabel(type: string, typeLabel?: string | null): string {
  const key = lookUp(INSIGHT_TYPES, type)?.labelKey;
  return key ? i18n.t(key) : typeLabel?.trim() || i18n.t('forYou.feed.insight');
}

/** A type that isn't known could be any text, so it isn't reported. */
export function insightTypeProperty(type: unknown): { readonly insight_type?: string } {
  const word = typeof type === 'string' ? lookUp(INSIGHT_TYPES, type)?.reportedAs : undefined;
  return word ? { insight_type: word } : {};
}
