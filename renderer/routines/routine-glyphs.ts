/*
 * Maps the icon names that come with routines to a drawn icon and a colour. `routineGlyph` is the
 * way in: it looks the name up in a fixed table and falls back to one default, so callers always
 * get something to draw. The table is built once when the module loads and isn't changed
 * afterwards.
 */
import type { LucideProps } from 'lucide-react';
import Bell from 'lucide-react/icons/bell';
import BookOpen from 'lucide-react/icons/book-open';
import CalendarCheck from 'lucide-react/icons/calendar-check';
import CircleHelp from 'lucide-react/icons/circle-question-mark';
import Eye from 'lucide-react/icons/eye';
import FileText from 'lucide-react/icons/file-text';
import Gavel from 'lucide-react/icons/gavel';
import HandHeart from 'lucide-react/icons/hand-heart';
import ListChecks from 'lucide-react/icons/list-checks';
import Mail from 'lucide-react/icons/mail';
import MessageCircleQuestion from 'lucide-react/icons/message-circle-question-mark';
import Moon from 'lucide-react/icons/moon';
import Plane from 'lucide-react/icons/plane';
import Reply from 'lucide-react/icons/reply';
import Search from 'lucide-react/icons/search';
import Sparkles from 'lucide-react/icons/sparkles';
import Sun from 'lucide-react/icons/sun';
import Sunrise from 'lucide-react/icons/sunrise';
import Target from 'lucide-react/icons/target';
import UserRound from 'lucide-react/icons/user-round';
import type { ComponentType } from 'react';
import type { ColorFamily } from '../ui/avatars/identity.ts';

/**
 * The icon is the component itself, not an element, so whoever draws it chooses size and other
 * props. Colours may repeat, as with "sun" and "sunrise", which are both amber.
 */
export interface RoutineGlyph {
  readonly icon: ComponentType<LucideProps>;
  /** By its colour a routine is known wherever it is too small to read. */
  readonly color: ColorFamily;
}

/**
 * Also stands in the table under "sparkles", so that name and an unknown one look the same. It
 * must be declared before the table, which reads it while the module loads.
 */
const DEFAULT_GLYPH: RoutineGlyph = { icon: Sparkles, color: 'violet' };

/** By the names that the service gives to routines without a picture. */
const GLYPHS: ReadonlyMap<string, RoutineGlyph> = new Map([
  ['bell', { icon: Bell, color: 'rose' }],
  ['book-open', { icon: BookOpen, color: 'blue' }],
  ['calendar-check', { icon: CalendarCheck, color: 'green' }],
  ['circle-help', { icon: CircleHelp, color: 'indigo' }],
  ['eye', { icon: Eye, color: 'cyan' }],
  ['file-text', { icon: FileText, color: 'stone' }],
  ['gavel', { icon: Gavel, color: 'blue' }],
  ['hand-heart', { icon: HandHeart, color: 'coral' }],
  ['list-checks', { icon: ListChecks, color: 'teal' }],
  ['mail', { icon: Mail, color: 'sky' }],
  ['message-circle-question', { icon: MessageCircleQuestion, color: 'violet' }],
  ['moon', { icon: Moon, color: 'indigo' }],
  ['plane', { icon: Plane, color: 'emerald' }],
  ['reply', { icon: Reply, color: 'purple' }],
  ['search', { icon: Search, color: 'lynch' }],
  ['sparkles', DEFAULT_GLYPH],
  ['sun', { icon: Sun, color: 'amber' }],
  ['sunrise', { icon: Sunrise, color: 'amber' }],
  ['target', { icon: Target, color: 'red' }],
  ['user-round', { icon: UserRound, color: 'pink' }],
]);

/**
 * The name has to match exactly: "Bell" or an empty text gets the default, as does a name that the
 * service adds before the table has it.
 */
export const routineGlyph = (name: string): RoutineGlyph => GLYPHS.get(name) ?? DEFAULT_GLYPH;
