/** What a document preview tells the page around it: how large its content is. */
export const FILE_PREVIEW_SIZE_MESSAGE = 'zelu:file-preview-size';
/** And where in it a link leads: the frame is as high as its content, so only the page around it can scroll there. */
export const FILE_PREVIEW_PLACE_MESSAGE = 'zelu:file-preview-place';

/**
 * The one inline script that pages may run: it tells the page around a document preview about it. The content security policy
 * admits exactly this text by its hash, so the preview embeds it unchanged.
 */
export const DOCUMENT_PREVIEW_SIZING_SCRIPT = `(() => {
  const body = document.querySelector('[data-zelu-document-body]');
  if (!body) return;
  let frame = 0;
  const report = () => {
    cancelAnimationFrame(frame);
    frame = requestAnimationFrame(() => {
      const height = Math.ceil(body.getBoundingClientRect().height);
      parent.postMessage({ type: '${FILE_PREVIEW_SIZE_MESSAGE}', height, width: innerWidth }, '*');
    });
  };
  new ResizeObserver(report).observe(body);
  addEventListener('resize', report);
  addEventListener('click', ({ target }) => {
    const goal = document.getElementById(target.closest('a[href^="#"]')?.getAttribute('href').slice(1));
    if (goal) parent.postMessage({ type: '${FILE_PREVIEW_PLACE_MESSAGE}', top: goal.getBoundingClientRect().top }, '*');
  });
  document.fonts.ready.then(report);
  report();
})();`;
