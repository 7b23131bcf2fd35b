/*
 * Finds the glyph for a skill in two tables: first by its icon name, then by words in its title.
 * Atom is the last resort, so callers get a component to draw in any case.
 */
import type { LucideProps } from 'lucide-react';
import Atom from 'lucide-react/icons/atom';
import BookOpen from 'lucide-react/icons/book-open';
import CalendarCheck from 'lucide-react/icons/calendar-check';
import Code from 'lucide-react/icons/code-xml';
import FileSpreadsheet from 'lucide-react/icons/file-spreadsheet';
import Globe from 'lucide-react/icons/globe';
import Languages from 'lucide-react/icons/languages';
import List from 'lucide-react/icons/list';
import ListChecks from 'lucide-react/icons/list-checks';
import ListTodo from 'lucide-react/icons/list-todo';
import MailOpen from 'lucide-react/icons/mail-open';
import PencilRuler from 'lucide-react/icons/pencil-ruler';
import Presentation from 'lucide-react/icons/presentation';
import type { ComponentType } from 'react';
import { memoryIcons } from '../ui/images/memory-icons.ts';

/** What every view of a skill may bring along to be drawn with a mark. */
export interface SkillMark {
  readonly title?: string;
  readonly icon?: string;
  readonly iconUrl?: string;
}

type Glyph = ComponentType<LucideProps>;

/**
 * A later entry with the same key wins in a Map, so the names below replace equal ones among the
 * memory icons.
 */
const BY_NAME: ReadonlyMap<string, Glyph> = new Map<string, Glyph>([
  ...memoryIcons,
  ['book-open', BookOpen],
  ['calendar-check', CalendarCheck],
  ['code-xml', Code],
  ['file-spreadsheet', FileSpreadsheet],
  ['globe', Globe],
  ['languages', Languages],
  ['list', List],
  ['list-checks', ListChecks],
  ['list-todo', ListTodo],
  ['pencil-ruler', PencilRuler],
  ['presentation', Presentation],
]);

/** For skills without a named icon. The first match counts. */
const BY_TITLE: readonly (readonly [RegExp, Glyph])[] = [
  [/slide|ppt/, Presentation],
  [/email|mail/, MailOpen],
  [/writing|spec/, PencilRuler],
  [/document|investor/, FileSpreadsheet],
  [/summary/, List],
];

/**
 * The title 'Weekly summary by Email' with an unknown icon gives MailOpen, as the mail row stands
 * before the summary row. Patterns also match inside longer words: 'Inspection' contains 'spec'.
 * They must stay without the g flag, which would make test() remember its position between calls.
 */
export function resolveSkillIcon({ icon = '', title = '' }: SkillMark): Glyph {
  const words = title.toLowerCase();
  return BY_NAME.get(icon.toLowerCase()) ?? BY_TITLE.find(([pattern]) => pattern.test(words))?.[1] ?? Atom;
}
