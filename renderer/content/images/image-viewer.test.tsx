// @vitest-environment jsdom
import { act, cleanup, fireEvent, render } from '@testing-library/react';
import { afterEach, expect, it } from 'vitest';
import { closeImageViewer, openImageViewer } from './image-viewer.ts';
import { ZeluImageViewerHost } from './image-viewer-host.tsx';

afterEach(() => {
  cleanup();
  closeImageViewer();
});

it.each(['data:image/png;base64,AAAA', 'blob:plan'])('writes the name below the picture %s once it has its size', (src) => {
  const { getByAltText, getByText } = render(<ZeluImageViewerHost />);
  const visibility = () => getComputedStyle(getByText('Plan', { selector: 'figcaption' })).visibility;
  act(() => openImageViewer({ src, name: 'Plan' }));
  expect(visibility()).toBe('hidden');
  const image = getByAltText('Plan');
  Object.defineProperty(image, 'naturalWidth', { value: 300 });
  fireEvent.load(image);
  expect(visibility()).toBe('visible');
});
