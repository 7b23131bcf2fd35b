// @vitest-environment jsdom
import { cleanup, render, screen } from '@testing-library/react';
import { afterEach, beforeAll, expect, it, vi } from 'vitest';
import { startI18n } from '../../i18n/language.ts';
import type { FileEditorControls, FileEditorState } from '../editing/file-editor-controls.ts';
import type { FileDetailView, FileHeader } from '../file-view.ts';
import { FileDetail } from './file-detail.tsx';

beforeAll(() => {
  startI18n();
  class Observer {
    observe() {}
    disconnect() {}
  }
  vi.stubGlobal('ResizeObserver', Observer);
  vi.stubGlobal('IntersectionObserver', Observer);
});
afterEach(cleanup);

const header: FileHeader = { id: 'a', title: 'Plan.txt', previewKind: 'text', typeLabel: 'Text', deleted: false };

const viewOf = (change: Partial<FileDetailView> = {}): FileDetailView => ({
  status: 'ready',
  header,
  preview: { mode: 'text', modeLabel: 'Text', highlights: [], renderable: true, text: 'The plan', textFormat: 'plain' },
  topics: ['Budget'],
  versions: { status: 'empty', versions: [] },
  resourceActions: { resourceId: 'a', fileName: 'Plan.txt', canEditText: true, editFormat: 'plain', canPreviewAudio: false },
  ...change,
});

const editorIn = (state: FileEditorState): FileEditorControls => {
  const history = { canUndo: false, canRedo: false, onUndo: () => {}, onRedo: () => {} };
  return { state, dirty: false, history, onStart: () => {}, onSave: () => {}, onCancel: () => {} };
};

const detail = (view: FileDetailView, more = {}) => <FileDetail view={view} onRetry={() => {}} {...more} />;
const hasText = () => screen.queryByText('The plan') !== null;

it('begins with a skeleton for another file, and keeps one in sight that is read again', () => {
  const { rerender } = render(detail(viewOf({ status: 'loading' })));
  expect(hasText()).toBe(false);
  rerender(detail(viewOf()));
  rerender(detail(viewOf({ status: 'loading' })));
  expect(hasText()).toBe(true);
  rerender(detail(viewOf({ status: 'loading', header: { ...header, id: 'b' } })));
  expect(document.querySelector('[data-role=enter]')?.textContent).not.toContain('The plan');
});

it.each([
  [{ sizeLabel: '2 KB', updated: 'yesterday', created: 'May 2' }, 'Text · 2 KB · Updated yesterday · Added May 2'],
  [{ updated: 'just now', created: 'just now' }, 'Text · Added just now'],
  [{ previewKind: 'image', created: 'May 2', sizeLabel: '2 KB' }, 'Added May 2'],
  [{ previewKind: 'audio', typeLabel: 'Audio' }, undefined],
  [{ deleted: true, statusLabel: 'Ready' }, 'Deleted · Text'],
] as const)('says of a file with %j: %s', (facts, line) => {
  render(detail(viewOf({ header: { ...header, ...facts } })));
  expect(screen.getByRole('heading', { level: 1 }).parentElement?.querySelector('p')?.textContent).toBe(line);
});

it.each([
  ['closed', true, null],
  ['loading', true, null],
  ['error', false, 'Could not open this file.Retry'],
] as const)('has the preview in the place of an editor that is %s: %s', (status, isShown, alert) => {
  const editor = editorIn(status === 'error' ? { status, message: 'Could not open this file.' } : { status });
  render(detail(viewOf(), { editor }));
  expect([hasText(), screen.queryByRole('alert')?.textContent ?? null]).toEqual([isShown, alert]);
});

it.each([
  ['text', true],
  ['sheet', false],
] as const)('says below a preview in the form of %s what the file is about: %s', (mode, isSaid) => {
  const view = viewOf();
  render(detail({ ...view, preview: { ...view.preview, mode } }));
  expect(screen.queryByText('Budget') !== null).toBe(isSaid);
});
