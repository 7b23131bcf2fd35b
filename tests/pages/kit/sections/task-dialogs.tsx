import { type ComponentProps, useState } from 'react';
import { uploadTaskCreateAttachmentId } from '../../../../renderer/tasks/create/task-create-attachments.ts';
import { TaskCreateDialog } from '../../../../renderer/tasks/create/task-create-dialog.tsx';
import { Button } from '../../../../renderer/ui/controls/button.tsx';
import { notify } from '../../../../renderer/ui/notices/notify.ts';
import { Row } from '../row.tsx';

const wait = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

const topics = ['Lisbon trip', 'Hiring a designer', 'Budget'].map((title) => ({ id: title, title }));
const loadTopics = async () => {
  await wait(600);
  return topics;
};
const uploadAttachment = async (file: File) => {
  await wait(1200);
  return file.name;
};

const DIALOGS: Readonly<Record<string, Omit<ComponentProps<typeof TaskCreateDialog>, 'open' | 'onSubmit' | 'onClose'>>> = {
  'New to-do': { mode: 'todo', loadTopics },
  'New task with files': { mode: 'task', loadTopics, uploadAttachment },
  'Task whose files don’t get through': { mode: 'task', editing: true, uploadAttachment: uploadTaskCreateAttachmentId },
};

export function TaskDialogs() {
  const [open, setOpen] = useState('');
  return (
    <Row label="Writing tasks and to-dos">
      {Object.entries(DIALOGS).map(([name, dialog]) => (
        <span key={name}>
          <Button onClick={() => setOpen(name)}>{name}</Button>
          <TaskCreateDialog
            {...dialog}
            open={open === name}
            onClose={() => setOpen('')}
            onSubmit={async (submission) => {
              await wait(600);
              notify.success(JSON.stringify(submission));
              return true;
            }}
          />
        </span>
      ))}
    </Row>
  );
}
