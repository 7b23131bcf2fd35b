import { expect, it, vi } from 'vitest';
import type { CaptureRow } from '../../listening/outputs/use-listening-artifacts.ts';
import { captureOpener } from './captures-tab.tsx';

const RECORDING: CaptureRow = {
  ...{ id: 'c', captureId: 'c', resourceId: 'r', status: 'ready', captureType: 'recording', fileType: 'wav' },
  ...{ title: 'Clip', summary: '', time: '', typeLabel: 'WAV' },
};

it.each<[string, Partial<CaptureRow>, string | undefined]>([
  ['a recording as its file', {}, 'resource r'],
  ['a recording without a file', { resourceId: undefined }, 'capture c'],
  ['anything else as a capture', { captureType: 'note' }, 'capture c'],
  ['nothing that isn’t ready', { status: 'processing' }, undefined],
  ['nothing that has no page', { captureType: 'photo', captureId: undefined }, undefined],
])('opens %s', (_, more, expected) => {
  const opened = vi.fn();
  captureOpener({ ...RECORDING, ...more } as CaptureRow, {
    onOpenCapture: (id) => opened(`capture ${id}`),
    onOpenResource: (id) => opened(`resource ${id}`),
  })?.();
  expect(opened.mock.calls[0]?.[0]).toBe(expected);
});

it('opens a recording as a capture where files have no page', () => {
  const onOpenCapture = vi.fn();
  captureOpener(RECORDING, { onOpenCapture })?.();
  expect(onOpenCapture).toHaveBeenCalledWith('c');
});
