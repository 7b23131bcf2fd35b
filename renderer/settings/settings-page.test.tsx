// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { Dialog } from 'radix-ui';
import { afterEach, beforeAll, expect, it, vi } from 'vitest';
import { startI18n } from '../i18n/language.ts';
import type { SettingsControls } from './controls.ts';
import { READ_ONLY_CONTROLS } from './idle-controls.ts';
import type { SettingsSectionId } from './sections.ts';
import { SettingsPage } from './settings-page.tsx';

vi.mock('./general/general-section.tsx', () => ({ GeneralSection: () => null }));
vi.mock('./account/account-section.tsx', () => ({ AccountSection: () => null }));

/** The entry that was brought into view last. */
let broughtIntoView: string | null;

beforeAll(async () => {
  Element.prototype.scrollIntoView = function () {
    broughtIntoView = this.textContent;
  };
  await startI18n();
});
afterEach(cleanup);

interface Given {
  request?: { id: SettingsSectionId; sequence: number };
  hidden?: readonly SettingsSectionId[];
  mayLeave?: () => Promise<boolean>;
}

const page = ({ request, hidden, mayLeave }: Given) => (
  <Dialog.Root open>
    <SettingsPage
      requestedSection={request}
      hiddenSections={hidden}
      beforeSectionChange={mayLeave}
      data={{ themePreference: null, uiLanguageChoice: 'system' }}
      status={{ loading: false, loggingOut: false, exportingDiagnostics: false }}
      controls={READ_ONLY_CONTROLS as unknown as SettingsControls}
      onLogout={() => {}}
    />
  </Dialog.Root>
);

async function open(given: Given) {
  const { rerender } = await act(async () => render(page(given)));
  return (next: Given) => act(async () => rerender(page(next)));
}
const title = () => screen.getByRole('heading', { level: 2 }).textContent;
const press = (name: string) => act(async () => fireEvent.click(screen.getByRole('button', { name })));

it('follows a request for a hidden section once that one shows', async () => {
  const request = { id: 'dictionary', sequence: 1 } as const;
  const show = await open({ request, hidden: ['dictionary'] });
  expect([title(), screen.queryByRole('button', { name: 'Dictionary' })]).toEqual(['General', null]);
  await show({ request, hidden: [] });
  expect(title()).toBe('Dictionary');
  // It has counted: the user isn't thrown back when the list changes again.
  await press('Account');
  await show({ request, hidden: ['dictionary'] });
  await show({ request, hidden: [] });
  expect(title()).toBe('Account');
});

it('forgets a waiting request as soon as the user chooses a section', async () => {
  const request = { id: 'dictionary', sequence: 1 } as const;
  const show = await open({ request, hidden: ['dictionary'] });
  await press('Account');
  await show({ request, hidden: [] });
  expect(title()).toBe('Account');
});

it('gives way to "General" when the shown section gets hidden', async () => {
  const show = await open({ request: { id: 'dictionary', sequence: 1 } });
  expect(title()).toBe('Dictionary');
  await show({ hidden: ['dictionary'] });
  expect(title()).toBe('General');
});

it('stays where it may not leave, and ends at the last of several wishes', async () => {
  const answers: ((may: boolean) => void)[] = [];
  const mayLeave = () => new Promise<boolean>((resolve) => answers.push(resolve));
  const answerAll = (may: boolean) =>
    act(async () => {
      for (const answer of answers.splice(0)) answer(may);
    });
  const show = await open({ mayLeave });
  await press('Account');
  await answerAll(false);
  expect(title()).toBe('General');
  await press('Dictionary');
  await press('Account');
  expect(title()).toBe('General');
  await answerAll(true);
  expect(title()).toBe('Account');
  await press('General');
  await show({ mayLeave, request: { id: 'dictionary', sequence: 1 } });
  await answerAll(true);
  expect(title()).toBe('Dictionary');
});

it('reveals the diagnostics after ten quick presses, and hides them no more', async () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  await open({});
  const pressAfter = async (pause: number, times: number) => {
    for (let each = 0; each < times; each++) {
      vi.advanceTimersByTime(pause);
      await press('General');
    }
  };
  await pressAfter(1500, 9);
  await pressAfter(1501, 1);
  await pressAfter(1500, 8);
  expect(title()).toBe('General');
  await pressAfter(1500, 1);
  expect([title(), broughtIntoView]).toEqual(['Diagnostics', 'Diagnostics']);
  await press('Account');
  screen.getByRole('button', { name: 'Diagnostics' });
  vi.useRealTimers();
});
