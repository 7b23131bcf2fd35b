import { onAccountChange } from '../../store.ts';
import { isSafeImageSrc } from '../links/url-safety.ts';
import { foreignPictureUrl } from './foreign-pictures.ts';

/**
 * Pictures from the web, which the main process fetches. The page keeps those of late, as a text that the user scrolls back to is
 * drawn anew, and would jump if its pictures came later.
 */

interface WebPicture {
  readonly coming: Promise<string>;
  /** Its object URL, once it is there. */
  url?: string;
}

const MOST_KEPT = 100;

/** By address, the one that was asked for last at the end. */
const kept = new Map<string, WebPicture>();

/** What a page asks of another server when it shows a picture with this source, if it does. */
export function webAddressOf(source: string): string | undefined {
  const { protocol, origin, href } = URL.parse(source, location.href) ?? {};
  return /^https?:$/.test(protocol ?? '') && origin !== location.origin ? href : undefined;
}

/** The object URL of one that is there. */
export const keptWebPicture = (address: string): string | undefined => kept.get(address)?.url;

/** Answers an object URL, which stays this file's. */
export function loadWebPicture(address: string): Promise<string> {
  const picture = kept.get(address) ?? begin(address);
  kept.delete(address);
  kept.set(address, picture);
  return picture.coming;
}

function begin(address: string): WebPicture {
  const picture: WebPicture = { coming: fetchPicture(address) };
  picture.coming.then(
    (url) => {
      picture.url = url;
      // Somebody else is signed in by now.
      if (kept.get(address) !== picture) return URL.revokeObjectURL(url);
      const [oldest] = [...kept].find(([, { url }]) => url) ?? [];
      if (oldest !== undefined && kept.size > MOST_KEPT) forgetWebPicture(oldest);
    },
    () => kept.get(address) === picture && kept.delete(address),
  );
  return picture;
}

async function fetchPicture(address: string): Promise<string> {
  const answer = await window.zelu?.external.fetchPicture(address);
  if (!answer?.ok) throw new Error(answer?.message ?? 'This page can’t fetch pictures');
  const { data, contentType } = answer.value;
  return foreignPictureUrl(new Blob([data as Uint8Array<ArrayBuffer>], { type: contentType }));
}

/** Elements that show it go on doing so. The next one has it fetched again. */
export function forgetWebPicture(address: string): void {
  const { url } = kept.get(address) ?? {};
  kept.delete(address);
  if (url) URL.revokeObjectURL(url);
}

/** For an element that no component draws. It is told of an error also where there is nothing to load. */
export function showForeignPicture(image: HTMLImageElement, source: string): void {
  const fail = () => image.dispatchEvent(new Event('error'));
  if (!isSafeImageSrc(source)) return void fail();
  const address = webAddressOf(source);
  if (!address) image.src = source;
  else
    loadWebPicture(address).then((url) => {
      image.src = url;
    }, fail);
}

onAccountChange(() => {
  for (const address of kept.keys()) forgetWebPicture(address);
});
