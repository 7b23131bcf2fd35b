// @vitest-environment jsdom
import { render } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import type { FileEditorControls } from '../../files/editing/file-editor-controls.ts';
import { WorkspacePanelActionsHostProvider } from '../../ui/workspace/panel-actions.tsx';
import { MemorySectionContext, type MemorySectionValue } from '../section-context.ts';
import { MemoryDocumentPage, type MemoryDocumentPageProps } from './memory-document-page.tsx';

it.each([
  ['leaves the name of somebody out of the title bar', true],
  ['keeps the title of a page that is headed by another', false],
])('%s while it loads', (_, loadingAvatar) => {
  const setTitleHidden = vi.fn();
  const props = {
    view: { status: 'loading' },
    editor: { state: { status: 'closed' }, history: {} } as FileEditorControls,
    title: 'Leah',
    loadingAvatar,
  } as MemoryDocumentPageProps;
  render(
    <MemorySectionContext value={{ setNav() {} } as unknown as MemorySectionValue}>
      <WorkspacePanelActionsHostProvider setTitleHidden={setTitleHidden}>
        <MemoryDocumentPage {...props} />
      </WorkspacePanelActionsHostProvider>
    </MemorySectionContext>,
  );
  expect(setTitleHidden.mock.calls).toEqual(loadingAvatar ? [[true]] : []);
});
