import { expect, it } from 'vitest';
import { fileTypeFrom, isListeningCaptureImage, listeningCapturePreviewKind } from './capture-kind.ts';

it.each([
  [{ captureType: 'file', fileType: '', title: 'Board.HEIC ' }, 'heic', true, 'unknown'],
  [{ captureType: 'file', fileType: ' .PNG', title: 'Board' }, 'png', true, 'image'],
  [{ captureType: 'photo', fileType: '', title: '' }, '', true, 'image'],
  [{ captureType: 'note', fileType: 'png', title: '' }, 'png', false, 'note'],
  [{ captureType: 'recording', fileType: 'wav', title: 'Clip.wav' }, 'wav', false, 'audio'],
])('knows the file of %j', (capture, type, isImage, kind) => {
  expect([fileTypeFrom(capture), isListeningCaptureImage(capture), listeningCapturePreviewKind(capture)]).toEqual([type, isImage, kind]);
});
