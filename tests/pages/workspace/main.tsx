import { startI18n } from '../../../renderer/i18n/language.ts';
import { mountRenderer } from '../../../renderer/shell/start.tsx';
import { ChatWithPanel } from './chat-with-panel.tsx';
import { Detail } from './detail.tsx';
import { LongList } from './long-list.tsx';
import './workspace.css';

/** The whole of Zelu with small pages in its workspace, which do what later pages will do. */

startI18n();
mountRenderer({ 'for-you': LongList, task: Detail, chat: ChatWithPanel });
