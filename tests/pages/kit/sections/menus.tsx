import Archive from 'lucide-react/icons/archive';
import Copy from 'lucide-react/icons/copy';
import Ellipsis from 'lucide-react/icons/ellipsis';
import FolderInput from 'lucide-react/icons/folder-input';
import Globe from 'lucide-react/icons/globe';
import Pencil from 'lucide-react/icons/pencil';
import Share from 'lucide-react/icons/share';
import Trash from 'lucide-react/icons/trash-2';
import { useState } from 'react';
import { Button } from '../../../../renderer/ui/controls/button.tsx';
import { Input } from '../../../../renderer/ui/controls/field.tsx';
import { IconButton } from '../../../../renderer/ui/controls/icon-button.tsx';
import { iconStroke } from '../../../../renderer/ui/controls/icon-stroke.ts';
import { type ActionItem, ActionMenu } from '../../../../renderer/ui/menus/action-menu.tsx';
import { type ContextMenuItem, useContextMenu } from '../../../../renderer/ui/menus/context-menu.tsx';
import { DropdownMenu } from '../../../../renderer/ui/menus/dropdown-menu.tsx';
import { Row } from '../row.tsx';
import './menus.css';

const REMINDERS = [
  { key: 'all', label: 'Every result', description: 'Also when nothing has changed' },
  { key: 'news', label: 'Only news' },
  { key: 'urgent', label: 'Only when urgent', disabled: true },
  { key: 'off', label: 'Off' },
];
const ORDERS = [
  { key: 'recent', label: 'Last opened' },
  { key: 'name', label: 'Name' },
];

export function Menus() {
  const [reminders, setReminders] = useState('news');
  const [order, setOrder] = useState('recent');
  const [chosen, setChosen] = useState('nothing');

  const command = (key: string, label: string, more: Partial<ActionItem> = {}) =>
    ({ key, label, onSelect: () => setChosen(label), ...more }) as ActionItem;
  const folders = ['Inbox', 'Lisbon launch', 'Hiring'].map((name) => command(name, name));
  const items = [
    command('rename', 'Rename', { icon: Pencil, shortcut: 'R' }),
    command('copy', 'Copy link', { icon: Copy }),
    { key: 'move', label: 'Move to', icon: FolderInput, items: [...folders, { key: 'more', label: 'Older', items: folders }] },
    command('files', 'Recent files', { icon: Archive, trailingLabel: '3' }),
    command('web', 'Open in the browser', { icon: Globe, external: true }),
    command('delete', 'Delete', { icon: Trash, tone: 'danger', separatorBefore: true }),
  ];
  return (
    <>
      <Row label="One choice of a list">
        <DropdownMenu label="Notifications" value={reminders} options={REMINDERS} onValueChange={setReminders} size="md" align="start" />
        <DropdownMenu label="Notifications" value={reminders} options={REMINDERS} onValueChange={setReminders} />
        <DropdownMenu label="Sorted by" value={order} options={ORDERS} onValueChange={setOrder} appearance="sort" />
        <DropdownMenu label="Model" value={undefined} options={ORDERS} onValueChange={setOrder} triggerActivation="click" />
        <DropdownMenu label="Language" value="name" options={ORDERS} onValueChange={setOrder} disabled />
      </Row>
      <Row label={`Commands: ${chosen} was chosen`}>
        <ActionMenu trigger={<Button>Actions</Button>} items={items} align="start" />
        <ActionMenu
          trigger={<Button>Account</Button>}
          header={
            <>
              Mara Lindqvist
              <br />
              <small>mara@example.com</small>
            </>
          }
          onHeaderSelect={() => setChosen('Mara')}
          items={[command('settings', 'Settings'), command('out', 'Sign out', { separatorBefore: true })]}
          align="start"
          triggerActivation="click"
        />
        <ActionMenu
          trigger={
            <IconButton label="Share" variant="ghost" size="md">
              <Share {...iconStroke(16)} aria-hidden />
            </IconButton>
          }
          header="Shared with 3 people"
          items={[command('link', 'Copy link'), command('mail', 'Send by mail')]}
          size="sm"
        />
      </Row>
      <RowsWithMenus onChoose={setChosen} />
    </>
  );
}

const CHATS = ['Weekly planning', 'Notes for Thursday’s call', 'Budget draft questions', 'Hiring sync', 'Lisbon launch', 'Offsite ideas'];

function RowsWithMenus({ onChoose }: { onChoose: (label: string) => void }) {
  const menu = useContextMenu();
  const itemsOf = (chat: string): ContextMenuItem[] => [
    { label: `Open ${chat}`, onClick: () => onChoose(`Open ${chat}`) },
    { label: 'Rename', icon: Pencil, content: <Input aria-label="New name" defaultValue={chat} /> },
    { label: 'Move to', icon: FolderInput, items: [{ label: 'Inbox', onClick: () => onChoose('Inbox') }, { label: 'Hiring' }] },
    { divider: true },
    { label: 'Delete', icon: Trash, danger: true, onClick: () => onChoose(`Delete ${chat}`) },
  ];
  return (
    <Row label="Right-click a row, or press its button">
      <ul className="kit-chats">
        {CHATS.map((chat) => (
          <li key={chat} onContextMenu={(event) => menu.open(event, itemsOf(chat))}>
            {chat}
            <IconButton label={`More about ${chat}`} variant="ghost" size="sm" onClick={(event) => menu.open(event, itemsOf(chat))}>
              <Ellipsis {...iconStroke(16)} aria-hidden />
            </IconButton>
          </li>
        ))}
      </ul>
      {menu.node}
    </Row>
  );
}
