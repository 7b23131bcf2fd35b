import { imageSchema } from '@milkdown/kit/preset/commonmark';
import { $view } from '@milkdown/kit/utils';
import { showForeignPicture } from '../../ui/images/web-pictures.ts';

/** Draws the pictures of a text that is being written, which keeps their addresses. */
export const editorPictures = $view(imageSchema.node, () => ({ attrs: { src, alt, title } }) => {
  const dom = document.createElement('img');
  Object.assign(dom, { alt, title });
  showForeignPicture(dom, src);
  return { dom };
});
