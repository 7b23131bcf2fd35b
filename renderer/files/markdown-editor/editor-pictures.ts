import { imageSchema } from '@milkdown/kit/preset/commonmark';
import { $view } from '@milkdown/kit/utils';
import { showForeignPicture } from '../../ui/images/web-pictures.ts';

/**
 * Draws the pictures of a text that is being written, which keeps their addresses. One that can't be shown gives way to its
 * words, as the browser would put its own sign for a broken picture beside them.
 */
export const editorPictures = $view(imageSchema.node, () => ({ attrs: { src, alt, title } }) => {
  const dom = document.createElement('span');
  const image = document.createElement('img');
  image.title = title;
  image.addEventListener('load', () => {
    image.alt = alt;
  });
  image.addEventListener('error', () => dom.replaceChildren(alt || src));
  dom.append(image);
  showForeignPicture(image, src);
  return { dom };
});
