import type { LucideProps } from 'lucide-react';
import Activity from 'lucide-react/icons/activity';
import Atom from 'lucide-react/icons/atom';
import Brain from 'lucide-react/icons/brain';
import Calendar from 'lucide-react/icons/calendar';
import Clock from 'lucide-react/icons/clock';
import File from 'lucide-react/icons/file';
import FileText from 'lucide-react/icons/file-text';
import Folder from 'lucide-react/icons/folder';
import Hash from 'lucide-react/icons/hash';
import Mail from 'lucide-react/icons/mail';
import MailOpen from 'lucide-react/icons/mail-open';
import MapPin from 'lucide-react/icons/map-pin';
import MessageSquare from 'lucide-react/icons/message-square';
import Receipt from 'lucide-react/icons/receipt';
import RefreshCw from 'lucide-react/icons/refresh-cw';
import Search from 'lucide-react/icons/search';
import Shield from 'lucide-react/icons/shield';
import Sparkles from 'lucide-react/icons/sparkles';
import TimerReset from 'lucide-react/icons/timer-reset';
import TrendingUp from 'lucide-react/icons/trending-up';
import UserRound from 'lucide-react/icons/user-round';
import Users from 'lucide-react/icons/users';
import type { ComponentType } from 'react';
import { RecapIcon } from './glyphs.tsx';

type Glyph = ComponentType<LucideProps>;

/** The icons that memory data name. */
export const memoryIcons: ReadonlyMap<string, Glyph> = new Map<string, Glyph>([
  ['clock', Clock],
  ['timer-reset', TimerReset],
  ['hash', Hash],
  ['folder', Folder],
  ['file', File],
  ['atom', Atom],
  ['users', Users],
  ['sparkles', Sparkles],
  ['brain', Brain],
  ['mail-open', MailOpen],
  ['mail', Mail],
  ['calendar', Calendar],
  ['message-square', MessageSquare],
  ['trending-up', TrendingUp],
  ['receipt', Receipt],
  ['search', Search],
  ['refresh', RefreshCw],
  ['shield', Shield],
  ['file-text', FileText],
  ['recap', RecapIcon],
  ['activity', Activity],
  ['map-pin', MapPin],
  ['user-round', UserRound],
]);

/** An unknown name gives the icon of a page. */
export const memoryIcon = (name: string): Glyph => memoryIcons.get(name) ?? File;
