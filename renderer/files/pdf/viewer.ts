import { AnnotationMode, GlobalWorkerOptions, getDocument } from 'pdfjs-dist';
import { EventBus, PDFLinkService, PDFViewer } from 'pdfjs-dist/web/pdf_viewer.mjs';
import { tell } from './tell.ts';

/** Draws the pages of a PDF file as they come into view. */

/** In a wide window, lines would be too long to be read with ease. */
const LARGEST_FITTING_SCALE = 1.25;
const PAGE_MARGIN = 24;
/** Smaller ones can't be read, and larger ones are one letter wide. */
const [SMALLEST_SCALE, LARGEST_SCALE] = [0.1, 10];
/** How much a turn of the wheel enlarges. */
const ZOOM_PER_PIXEL = 0.002;
/** Until then, the pages are only stretched. */
const SHARP_AFTER_MS = 200;

class OutwardLinks extends PDFLinkService {
  override addLinkAttributes(link: HTMLAnchorElement, url: string): void {
    link.href = url;
    link.draggable = false;
    link.addEventListener('click', (event) => {
      event.preventDefault();
      tell({ type: 'zelu:pdf-link', url });
    });
  }
}

/** The package would have English names for its parts, whatever the language of the application. */
const WITHOUT_WORDS = { translate: async () => {}, pause() {}, resume() {} };

const scroller = document.querySelector<HTMLDivElement>('.scroller') as HTMLDivElement;
const eventBus = new EventBus();
const linkService = new OutwardLinks({ eventBus });
const viewer = new PDFViewer({
  container: scroller,
  eventBus,
  linkService,
  l10n: WITHOUT_WORDS as never,
  // What is typed into a form here would be kept by no file.
  annotationMode: AnnotationMode.ENABLE,
  imageResourcesPath: '/web/images/',
});
linkService.setViewer(viewer);

let isZoomed = false;

/** All pages have one scale, at which the widest fits. */
function fit(): void {
  if (isZoomed || viewer.pagesCount === 0) return;
  const widths = Array.from({ length: viewer.pagesCount }, (_, index) => {
    const { width, scale } = viewer.getPageView(index);
    return width / scale;
  });
  const room = scroller.clientWidth - 2 * PAGE_MARGIN;
  const scale = Math.min(LARGEST_FITTING_SCALE, room / Math.max(...widths));
  if (scale <= 0 || Math.abs(scale - viewer.currentScale) < 0.001) return;
  const isAtStart = scroller.scrollTop === 0;
  viewer.currentScale = scale;
  // The viewer would leave out what lies above the first page.
  if (isAtStart) scroller.scrollTop = 0;
}
eventBus.on('pagesinit', fit);
// Until then, all pages pass for as large as the first.
eventBus.on('pagesloaded', fit);
new ResizeObserver(fit).observe(scroller);

let wantedScale = 0;
scroller.addEventListener(
  'wheel',
  (event) => {
    if (!event.ctrlKey) return;
    event.preventDefault();
    // The viewer rounds its scale, so the small steps of a touchpad add up here.
    if (!isZoomed) wantedScale = viewer.currentScale;
    isZoomed = true;
    wantedScale = Math.min(LARGEST_SCALE, Math.max(SMALLEST_SCALE, wantedScale * Math.exp(-event.deltaY * ZOOM_PER_PIXEL)));
    const { clientX, clientY } = event;
    const keepInPlace = holdPage(clientX);
    viewer.updateScale({ scaleFactor: wantedScale / viewer.currentScale, drawingDelay: SHARP_AFTER_MS, origin: [clientX, clientY] });
    keepInPlace();
  },
  { passive: false },
);

/** The viewer keeps in place what the pointer is on, but forgets the room beside pages that are narrower than the window. */
function holdPage(x: number): () => void {
  const page = viewer.getPageView(0).div as HTMLElement;
  const { left, width } = page.getBoundingClientRect();
  const part = (x - left) / width;
  return () => {
    const now = page.getBoundingClientRect();
    scroller.scrollLeft += now.left + part * now.width - x;
  };
}

// Hints of the browser would stand out from those of the application, and only say again what lies below them.
document.addEventListener('pointerover', ({ target }) => {
  const titled = target instanceof Element && target.closest<HTMLElement>('[title]');
  if (!titled) return;
  titled.ariaLabel ??= titled.title;
  titled.removeAttribute('title');
});

eventBus.on('pagerendered', ({ pageNumber, error }: { pageNumber: number; error: unknown }) => {
  if (pageNumber === 1) tell({ type: error ? 'zelu:pdf-failed' : 'zelu:pdf-drawn' });
});

// All pages are one stop for who works by keys. Each would be one of its own, up to the last.
scroller.tabIndex = 0;
eventBus.on('textlayerrendered', ({ source }: { source: { div: HTMLElement } }) => {
  source.div.querySelector('.textLayer')?.removeAttribute('tabindex');
});

const folder = (name: string) => new URL(`/${name}/`, location.href).href;

export async function drawPdf(data: ArrayBuffer, worker: Worker): Promise<void> {
  GlobalWorkerOptions.workerPort = worker;
  const opening = getDocument({
    data,
    cMapUrl: folder('cmaps'),
    standardFontDataUrl: folder('standard_fonts'),
    wasmUrl: folder('wasm'),
    iccUrl: folder('iccs'),
  });
  // The browser's viewer asks for it.
  opening.onPassword = () => tell({ type: 'zelu:pdf-failed' });
  const pdf = await opening.promise;
  if (pdf.numPages === 0) throw new Error('There are no pages');
  linkService.setDocument(pdf);
  viewer.setDocument(pdf);
}
