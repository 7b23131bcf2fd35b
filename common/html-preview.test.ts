import { expect, it } from 'vitest';
import { htmlPreview, repairLegacySlideViewer } from './html-preview.ts';

const VIEWER = ['stage', 'deck', 'controls', 'page-indicator', 'btn-next'].map((id) => `<i id="${id}"></i>`).join('');
const deck = ({ style = '', slide = '<SECTION id="a" class="title-slide">', viewer = VIEWER, end = '</Head >' } = {}) =>
  `<head><style>${style}</style>${end}<body>${viewer}${slide}</section>`;

it('hides the other slides of an older deck', () => {
  const repaired = repairLegacySlideViewer(deck());
  expect(repaired).toMatch(/<\/style><style data-zelu-legacy-slide-repair>[^<]*<\/style>\n<\/Head ><body>/);
  expect(repaired.replace(/<style data.*?<\/style>\n/s, '')).toBe(deck());
});

it.each([
  ['that shows its slides itself', { style: '.slide.active{ color: red; Visibility : visible }' }, false],
  ['that shows only their backs', { style: '.slide.active{backface-visibility:visible}' }, true],
  ['that shows something else', { style: '.slide.active{} .note{visibility:visible}' }, true],
  ['without a button', { viewer: VIEWER.replace('btn-next', 'next') }, false],
  ['without a head', { end: '' }, false],
  ['without slides', { slide: '<section class="slideshow my_slide">' }, false],
  ['whose slides are no sections', { slide: '<section-x class="slide">' }, false],
  ['with slides in single quotes', { slide: "<section class='a slide'>" }, true],
])('repairs a deck %s only if it needs that', (_, parts, isRepaired) => {
  const html = deck(parts);
  expect(repairLegacySlideViewer(html) !== html).toBe(isRepaired);
});

it.each([
  ['<section class="', 'a tag'],
  ['.slide.active{', 'a rule'],
  ['<!--', 'a comment'],
  ['<section ', 'a tag without an end'],
])('takes no time for a long document of nothing but "%s"', (part) => {
  const begun = performance.now();
  htmlPreview(VIEWER + part.repeat(200_000));
  htmlPreview(part.repeat(200_000));
  expect(performance.now() - begun).toBeLessThan(2000);
});

it('keeps the document type in front', () => {
  expect(htmlPreview('\n<!-- a --><!DOCTYPE html>\n<p>')).toMatch(/^\n<!-- a --><!DOCTYPE html><script>.*<\/script>\n<p>$/s);
});
