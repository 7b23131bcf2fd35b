import type { LucideProps } from 'lucide-react';
import Bell from 'lucide-react/icons/bell';
import BookOpen from 'lucide-react/icons/book-open';
import CalendarCheck from 'lucide-react/icons/calendar-check';
import CircleHelp from 'lucide-react/icons/circle-question-mark';
import FileText from 'lucide-react/icons/file-text';
import ListChecks from 'lucide-react/icons/list-checks';
import Mail from 'lucide-react/icons/mail';
import Plane from 'lucide-react/icons/plane';
import Reply from 'lucide-react/icons/reply';
import Search from 'lucide-react/icons/search';
import Sparkles from 'lucide-react/icons/sparkles';
import Sun from 'lucide-react/icons/sun';
import Sunrise from 'lucide-react/icons/sunrise';
import Target from 'lucide-react/icons/target';
import type { ComponentType } from 'react';
import type { ColorFamily } from '../ui/avatars/identity.ts';

export interface RoutineGlyph {
  readonly icon: ComponentType<LucideProps>;
  /** By its colour a routine is known wherever it is too small to read. */
  readonly color: ColorFamily;
}

const DEFAULT_GLYPH: RoutineGlyph = { icon: Sparkles, color: 'violet' };

/** By the names that the service gives to routines without a picture. */
const GLYPHS: ReadonlyMap<string, RoutineGlyph> = new Map([
  ['bell', { icon: Bell, color: 'rose' }],
  ['book-open', { icon: BookOpen, color: 'blue' }],
  ['calendar-check', { icon: CalendarCheck, color: 'green' }],
  ['circle-help', { icon: CircleHelp, color: 'indigo' }],
  ['file-text', { icon: FileText, color: 'stone' }],
  ['list-checks', { icon: ListChecks, color: 'teal' }],
  ['mail', { icon: Mail, color: 'sky' }],
  ['plane', { icon: Plane, color: 'emerald' }],
  ['reply', { icon: Reply, color: 'purple' }],
  ['search', { icon: Search, color: 'lynch' }],
  ['sparkles', DEFAULT_GLYPH],
  ['sun', { icon: Sun, color: 'amber' }],
  ['sunrise', { icon: Sunrise, color: 'amber' }],
  ['target', { icon: Target, color: 'red' }],
]);

export const routineGlyph = (name: string): RoutineGlyph => GLYPHS.get(name) ?? DEFAULT_GLYPH;
