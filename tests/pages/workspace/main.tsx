import { startI18n } from '../../../renderer/i18n/language.ts';
import { MainWindow } from '../../../renderer/shell/main-window-shell.tsx';
import { mountRenderer } from '../../../renderer/shell/start.tsx';
import { WorkspacePagesContext } from '../../../renderer/shell/workspace/route-view.tsx';
import type { WorkspacePageProps } from '../../../renderer/workspace/page-props.ts';
import { ChatWithFile } from './chat-with-file.tsx';
import { ChatWithPanel } from './chat-with-panel.tsx';
import { Detail } from './detail.tsx';
import { LongList } from './long-list.tsx';
import { TodoList } from './todo-list.tsx';
import './workspace.css';

/** The whole of Zelu with small pages in its workspace, which do what later pages will do. */

/** The chat that a link names can open files. */
const Chat = (props: WorkspacePageProps) => (props.detailTarget ? <ChatWithFile {...props} /> : <ChatWithPanel />);

const pages = { 'for-you': LongList, sidekick: LongList, task: Detail, 'memory.file': TodoList, chat: Chat };

startI18n();
mountRenderer(
  <WorkspacePagesContext value={pages}>
    <MainWindow />
  </WorkspacePagesContext>,
);
