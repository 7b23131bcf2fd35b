/** The text around a place, by which a correction is found again. It is counted in whole characters, so that none is cut in two. */

const MAX_CONTEXT_SCALARS = 256;

const isHigh = (text: string, at: number) => (text.charCodeAt(at) & 0xfc00) === 0xd800;
const isLow = (text: string, at: number) => (text.charCodeAt(at) & 0xfc00) === 0xdc00;

/** The character before a position; where there are two halves of one, both count as one. */
const stepBackOneScalar = (text: string, at: number) => (isLow(text, at - 1) && isHigh(text, at - 2) ? at - 2 : at - 1);
const stepForwardOneScalar = (text: string, at: number) => (isHigh(text, at) && isLow(text, at + 1) ? at + 2 : at + 1);

export function contextBefore(sourceText: string, matchStart: number, max = MAX_CONTEXT_SCALARS): string {
  let start = matchStart;
  for (let steps = 0; steps < max && start > 0; steps++) start = stepBackOneScalar(sourceText, start);
  return sourceText.slice(start, matchStart);
}

export function contextAfter(sourceText: string, matchEnd: number, max = MAX_CONTEXT_SCALARS): string {
  let end = matchEnd;
  for (let steps = 0; steps < max && end < sourceText.length; steps++) end = stepForwardOneScalar(sourceText, end);
  return sourceText.slice(matchEnd, end);
}
