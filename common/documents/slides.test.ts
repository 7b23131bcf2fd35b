import JsZip from 'jszip';
import { expect, it } from 'vitest';
import { countedArchive } from './packed.ts';
import { SLIDE_LINES_MAX, slidesFromPptxBuffer } from './slides.ts';

const run = (text: string) => `<a:r><a:t>${text}</a:t></a:r>`;
const paragraph = (...runs: readonly string[]) => `<a:p>${runs.map(run).join('')}</a:p>`;

async function deck(slides: Readonly<Record<string, string>>) {
  const zip = new JsZip();
  for (const [name, content] of Object.entries(slides)) {
    zip.file(`ppt/slides/${name}.xml`, `<p:sld xmlns:p="p" xmlns:a="a" xmlns:mc="mc">${content}</p:sld>`);
  }
  return slidesFromPptxBuffer(await zip.generateAsync({ type: 'uint8array' }));
}

it('reads the slides of a deck in the order of their numbers', async () => {
  const { slides, truncated } = await deck({
    slide10: paragraph('Last'),
    slide2: [paragraph('Plan'), paragraph(' '), paragraph('May'), paragraph('May')].join(''),
    slide1: '',
    slide3: paragraph('not <closed'),
  });
  expect(slides).toEqual([
    { index: 1, lines: [] },
    { index: 2, title: 'Plan', lines: ['May', 'May'] },
    { index: 3, lines: [] },
    { index: 4, title: 'Last', lines: [] },
  ]);
  expect(truncated).toBe(false);
  const lines = Array.from({ length: SLIDE_LINES_MAX + 2 }, (_, index) => paragraph(`Line ${index}`)).join('');
  expect(await deck({ slide1: lines })).toMatchObject({ truncated: true, slides: [{ lines: { length: SLIDE_LINES_MAX } }] });
  expect(await deck({ other: '' })).toEqual({ slides: [], truncated: false });
});

it('reads a paragraph as one text, and not what repeats it for older programs', async () => {
  const formula = `<mc:AlternateContent><mc:Choice>${paragraph('E = mc²')}</mc:Choice><mc:Fallback>${paragraph('E = mc2')}</mc:Fallback></mc:AlternateContent>`;
  const title = `<a:p>${run('Annual')}<a:br/>${run('re')}${run('port &amp; plan')}<a:endParaRPr/></a:p>`;
  const { slides } = await deck({ slide1: title + paragraph('This ', 'is', ' a list') + formula });
  expect(slides).toEqual([{ index: 1, title: 'Annual report & plan', lines: ['This is a list', 'E = mc²'] }]);
});

it('keeps together what stands in one row of a table', async () => {
  const row = (...cells: readonly string[]) => `<a:tr>${cells.map((cell) => `<a:tc><a:txBody>${cell}</a:txBody></a:tc>`).join('')}</a:tr>`;
  const table = row(paragraph('Item'), paragraph('Price')) + row(paragraph('Steel') + paragraph('roof'), paragraph('£389'), paragraph(''));
  const { slides } = await deck({ slide1: `${paragraph('Costs')}<a:tbl>${table}</a:tbl>${paragraph('Without tax')}` });
  expect(slides).toEqual([{ index: 1, title: 'Costs', lines: ['Item · Price', 'Steel roof · £389', 'Without tax'] }]);
});

it('leaves out a slide that unpacks to too much, whatever the archive says of it', async () => {
  const huge = paragraph('a'.repeat(11 * 1024 * 1024));
  const { slides, truncated } = await deck({ slide1: huge, slide2: paragraph('Small') });
  expect([slides, truncated]).toEqual([[{ index: 2, title: 'Small', lines: [] }], true]);
  const data = await new JsZip().file('a.xml', new Uint8Array(5000)).generateAsync({ type: 'uint8array', compression: 'DEFLATE' });
  await countedArchive(data, 5000);
  // Its only entry says that it holds one byte.
  const size = data.length - 22 - 'a.xml'.length - 22;
  data.set([1, 0, 0, 0], size);
  await expect(countedArchive(data, 4999)).rejects.toThrow('too much');
});
