// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { startI18n } from '../../i18n/language.ts';
import { ZeluAlertHost } from '../../ui/dialogs/alert-host.tsx';
import { dismissAllAlerts } from '../../ui/dialogs/alert-queue.ts';
import { notify } from '../../ui/notices/notify.ts';
import { WorkspaceRecordRemovalProvider } from '../../workspace/record-removal.tsx';
import { useTopicEntityActions } from './use-topic-actions.ts';

/** Renaming and forgetting the topic "Lisbon", which is open. */

let told: unknown[];
/** What the service lists, or never answers. */
let refresh: () => Promise<unknown>;
/**
 * Set on each render of Page, so the cases can call the current actions from outside React.
 */
let actions: ReturnType<typeof useTopicEntityActions>;

function Page() {
  const change = (name: string) => (id: string, title?: string) => void told.push([name, id, title]);
  // The arrow around refresh reads the variable at the call, so a case can still replace it after
  // the page has rendered.
  actions = useTopicEntityActions({
    ...{ enabled: true, topicId: 'l' },
    list: { refresh: () => refresh(), removeTopic: change('remove'), renameTopic: change('rename') },
    onRenamed: (title) => void told.push(title),
    refreshDetail: async () => void told.push('read again'),
  });
  return null;
}

beforeAll(() => {
  vi.stubGlobal('zelu', { i18n: { setLanguage: async () => {} } });
  startI18n();
});
beforeEach(() => {
  // Lets the cases pass the time limit of 30 seconds without waiting for it.
  vi.useFakeTimers();
  told = [];
  // The list has the new name already, so a rename to “Launch” counts as applied at the first
  // read.
  refresh = async () => ({ topics: [{ topic_id: 'l', title: 'Launch' }] });
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // Notices go into the same array as the changes, so one comparison shows their order and that
  // nothing else was told.
  vi.spyOn(notify, 'error').mockImplementation((title) => told.push(title) as never);
  render(
    <WorkspaceRecordRemovalProvider removeRecord={(target) => void told.push(target)}>
      <Page />
      <ZeluAlertHost />
    </WorkspaceRecordRemovalProvider>,
  );
});
afterEach(() => {
  // Done while the host is still mounted, and inside act because it changes what the host renders.
  act(dismissAllAlerts);
  cleanup();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * Neither resolves nor rejects, like a service that doesn't answer.
 */
const never = () => new Promise<never>(() => {});
/**
 * The async form also lets promises settle between timers, so even 0 seconds carries pending steps
 * on.
 */
const wait = (seconds = 0) => act(() => vi.advanceTimersByTimeAsync(seconds * 1000));

/**
 * The action isn't awaited, because it goes on only when the prompt has been answered by the lines
 * below.
 */
async function rename(title: string): Promise<void> {
  act(() => void actions.renameTopic('l', 'Lisbon'));
  fireEvent.change(screen.getByRole('textbox'), { target: { value: title } });
  fireEvent.click(screen.getByRole('button', { name: 'Save' }));
  await wait();
}

// A space at the end makes no new name, so the first attempt writes nothing. The second changes
// the row, then the title of the page, and reads the detail last.
it('shows a new name at once, and reads the open page again', async () => {
  const write = vi.spyOn(zeluServerSdk.topic, 'rename').mockResolvedValue({} as never);
  await rename('Lisbon ');
  expect(write).not.toHaveBeenCalled();
  await rename('Launch');
  expect(told).toEqual([['rename', 'l', 'Launch'], 'Launch', 'read again']);
});

// After 29 seconds the dialog is still open and nothing has been told; 2 more pass the limit.
// Neither the row nor the title has changed, as the write never came back.
it('lets the user go on when the service never answers, and says that it failed', async () => {
  vi.spyOn(zeluServerSdk.topic, 'rename').mockImplementation(never);
  await rename('Launch');
  await wait(29);
  expect([screen.queryByRole('alertdialog') !== null, told]).toEqual([true, []]);
  await wait(2);
  // The last dot stands for any character, so some detail has to follow the sentence.
  expect(told).toEqual([expect.stringMatching(/^Couldn't rename this topic\. ./)]);
});

// After 31 seconds the limit has passed, but the deletion itself went through. Only the two
// removals are told, and no notice.
it('doesn’t call it a failure when only the list never answers', async () => {
  vi.spyOn(zeluServerSdk.topic, 'delete').mockResolvedValue({} as never);
  refresh = never;
  act(() => void actions.forgetTopic('l', ' '));
  fireEvent.click(screen.getByRole('button', { name: 'Forget this topic' }));
  await wait(31);
  expect(told).toEqual([{ routeId: 'memory.topic', topicId: 'l' }, ['remove', 'l', undefined]]);
});
