/**
 * Which links and pictures of outside origin may come alive in a page. Their text comes from models, documents
 * and servers. It is judged as the engine will read it, which skips control characters and blanks.
 */

const SAFE_LINK_SCHEMES: ReadonlySet<string> = new Set(['http', 'https', 'mailto', 'tel']);
const SAFE_IMAGE_SCHEMES: ReadonlySet<string> = new Set(['http', 'https']);

/** Pictures without scripts; vector images may hold some. */
const SAFE_DATA_IMAGE = /^data:image\/(png|jpe?g|gif|webp|avif|bmp);/i;

/** "//host" and what the engine takes for it: an address on another host that looks like a path. */
const UNSAFE_LEADING_SEPARATOR = /^(\\|\/[/\\])/;

export function isSafeHref(href: string | null | undefined): boolean {
  const cleaned = stripControlChars(href ?? '');
  return isReference(cleaned) && hasScheme(cleaned, SAFE_LINK_SCHEMES);
}

export function isSafeImageSrc(src: string | null | undefined): boolean {
  const cleaned = stripControlChars(src ?? '');
  return isReference(cleaned) && (SAFE_DATA_IMAGE.test(cleaned) || hasScheme(cleaned, SAFE_IMAGE_SCHEMES));
}

/** The URL as it was given when it is safe for that attribute, else nothing. */
export function safeUrlTransform(url: string, attribute: string): string {
  const isSafe = attribute === 'src' ? isSafeImageSrc : isSafeHref;
  return isSafe(url) ? url : '';
}

function stripControlChars(value: string): string {
  // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is looked for
  return value.replace(/[\0-\x1f\x7f\s]/g, '');
}

function isReference(cleaned: string): boolean {
  return cleaned !== '' && !UNSAFE_LEADING_SEPARATOR.test(cleaned);
}

/** Relative references have no scheme and pass. */
function hasScheme(cleaned: string, schemes: ReadonlySet<string>): boolean {
  const scheme = /^([a-z][a-z\d+.-]*):/i.exec(cleaned)?.[1];
  return !scheme || schemes.has(scheme.toLowerCase());
}
