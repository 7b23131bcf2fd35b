// @vitest-environment jsdom
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { configureZeluServerSdk } from '../../../common/server/runtime.ts';
import { startI18n } from '../../i18n/language.ts';
import { dismissActiveAlert, getActiveAlert } from '../../ui/dialogs/alert-queue.ts';
import { notify } from '../../ui/notices/notify.ts';
import { runTaskActionFromLink } from './task-link.ts';

beforeAll(startI18n);

let requests: string[];
let status: number;
beforeEach(() => {
  requests = [];
  status = 200;
  configureZeluServerSdk({
    fetch: async (url) => {
      requests.push(new URL(url).pathname);
      return Response.json({ code: 0, data: {} }, { status });
    },
  });
});

/** Answers the question that is shown, and then lets the dialog with the progress run, as the page does. */
async function answer(isWanted: boolean): Promise<void> {
  const question = getActiveAlert();
  if (question?.kind !== 'confirm') throw new Error('Nothing was asked');
  dismissActiveAlert();
  question.resolve(isWanted);
  if (!isWanted) return;
  const progress = await vi.waitUntil(getActiveAlert);
  if (progress.kind !== 'confirm') return;
  await Promise.resolve(progress.action?.(false)).then(() => progress.resolve(true), progress.reject);
  dismissActiveAlert();
}

it('shows what a link does to a task before it does it', async () => {
  const declined = runTaskActionFromLink('42', 'done');
  expect(getActiveAlert()).toMatchObject({ description: expect.stringContaining('"done" on task 42'), tone: 'danger' });
  await answer(false);
  await declined;
  expect(requests).toEqual([]);
  const accepted = runTaskActionFromLink('42', 'accept');
  expect(getActiveAlert()).toMatchObject({ tone: 'default' });
  await answer(true);
  await accepted;
  expect(requests).toEqual(['/agent/task-accept']);
});

it('says that the task has refused', async () => {
  const error = vi.spyOn(notify, 'error').mockReturnValue('');
  status = 500;
  const running = runTaskActionFromLink('42', 'mark_as-read');
  expect(getActiveAlert()).toMatchObject({ description: expect.stringContaining('"mark as read"') });
  await answer(true);
  await running;
  expect(error).toHaveBeenCalledWith("couldn't update task", { description: 'The task did not accept that action yet.' });
});
