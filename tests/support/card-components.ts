/** All that cards can show. */

type Properties = Readonly<Record<string, unknown>>;

export const PICTURE =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAABgAAAAQCAIAAACDRijCAAAAi0lEQVR42q3MoQrCUBjF8fM439OZDGIymb60sCgmo9FoGmKQYRjDYJCD7+EGFy6XO9xdOPBL58AfdUMJHO6UwOnBzI/1dCzC+cnUWAmyvQiXjlGsBOlVhOuLqVjJ9iLc3syMlekYNMfNP2g/XG4u1H+53FzIVi4BW7sEbOsSsJ1LwPYuAXOXgFUuMQCIFsLyBpTW7wAAAABJRU5ErkJggg==';

const images = [
  { url: PICTURE, alt: 'The coast', caption: 'Four days in Lisbon' },
  { url: PICTURE, alt: 'The hotel' },
  { url: PICTURE, alt: 'The tram' },
  { url: PICTURE, alt: 'The bridge' },
];
const series = [4, 7, 5, 9, 12, 8, 14];
const days = ['Mo', 'Tu', 'We', 'Th', 'Fr', 'Sa', 'Su'];
const list = ['Ask for the key', { text: 'Pay the deposit', children: ['In cash', 'With a receipt'] }, { text: 'Sign', indent: 1 }];

/** Every component that a card can be made of, with all that it can hold. */
export const CARD_COMPONENTS: Readonly<Record<string, Properties>> = {
  Text: { markdown: 'The lease starts in **June**, and the [plan](https://example.com/plan) still holds.' },
  TextExcerpt: { text: 'The office has room for twelve people, two meeting rooms and a terrace that nobody has claimed yet. '.repeat(4) },
  QuoteExcerpt: { quote: 'We need an answer by Friday.', author: 'Anna', timestamp: '2 May' },
  NumberedList: { items: list },
  BulletedList: { items: list },
  KVRowGroup: { rows: [{ label: 'Rent', value: '€ 2,400' }, { label: 'People', value: 12 }, { value: 'All in all a good offer' }] },
  MetricGroup: { metrics: [{ value: '12', label: 'People' }, { value: '€ 2,400', label: 'A month', delta: '−4%' }, { label: 'Parking' }] },
  ProgressBar: { percent: 42.6, caption: '3 of 7 files', action: 'pause' },
  StepProgress: { steps: ['Look', 'Ask', 'Sign', 'Move'], current: 2 },
  Code: { language: 'Python', code: 'def rent(months):\n    return 2400 * months' },
  Link: {
    links: [
      { url: 'https://www.example.com/office', title: 'Office in Lisbon' },
      { url: 'https://example.org/a', thumbUrl: PICTURE },
    ],
  },
  ReferenceItem: { title: 'The offer', url: 'https://example.com/offer', thumbUrl: PICTURE },
  Pdf: { title: 'Lease', url: 'zelu://resource/detail?id=1' },
  Doc: { title: 'Move', kind: 'presentation', fileType: 'pptx', url: 'zelu://resource/detail?id=2' },
  Sheet: { title: 'Costs.xlsx', url: 'zelu://resource/detail?id=3' },
  Note: { title: 'Ideas', url: 'zelu://resource/detail?id=4' },
  Slide: { imageUrl: PICTURE, index: 2, total: 9 },
  Email: {
    sender: 'Ana Reis <ana@example.com>',
    to: ['Joana', 'Miguel'],
    subject: 'Keys for the office',
    snippet: 'The keys are at the front desk from Monday on. Ask for Rui, and bring something that says who you are.\n'.repeat(6),
  },
  Calendar: {
    title: 'Viewing',
    start: 1_790_000_000,
    end: 1_790_003_600,
    location: 'Rua Augusta 12',
    attendees: ['Ana', 'Joana', 'Miguel'],
  },
  Unavailable: { message: 'The calendar can’t be reached.' },
  Message: {
    source: 'Chat with Ana',
    items: [
      { author: 'Ana', time: '9:40', text: 'Shall we take it?' },
      { author: 'You', time: '9:41', text: 'Yes, if the terrace is ours.', self: true },
    ],
  },
  ImageOneUp: { images },
  ImageRow: { images },
  ImageGrid: { images },
  DiffHighlight: {
    groups: [{ label: 'Rent', changes: [{ removed: '€ 2,500', added: '€ 2,400', inline: true }, { added: 'With heating' }] }],
  },
  MapPin: { title: 'The office', address: 'Rua Augusta 12, Lisbon' },
  StorePin: { name: 'Café Aurora', rating: 4.5, distance: '1 km', mapUrl: 'https://example.com/map' },
  AudioPlayer: { url: 'https://example.com/a.mp3', durationMs: 65_000 },
  Video: {
    url: 'https://example.com/v',
    thumbUrl: PICTURE,
    durationMs: 3_725_000,
    title: 'A walk through the office',
    source: 'example.com',
  },
  Product: {
    name: 'Desk',
    imageUrl: PICTURE,
    price: '€ 240',
    condition: 'Used',
    description: 'Oak, 160 cm',
    url: 'https://example.com/desk',
  },
  ChartBar: { caption: 'People in the office', series, labels: days },
  ChartLine: { series, labels: days },
  ChartTrend: { title: 'Rent in Lisbon', series },
};

/** The same properties, none of which is what it should be. */
export const broken = (properties: Properties): Properties =>
  Object.fromEntries(
    Object.entries(properties).map(([name, value]) => [
      name,
      Array.isArray(value) ? '[{' : typeof value === 'string' ? { url: 1 } : [[null, 7]],
    ]),
  );

export interface CardOptions {
  readonly headline?: string;
  /** What becomes of each component's properties. */
  readonly change?: (properties: Properties) => Properties;
}

/** Cards that hold all components between them. A card holds no more than twenty. */
export const componentCards = (cardId: string, { headline, change = (properties) => properties }: CardOptions = {}) => {
  const components = Object.entries(CARD_COMPONENTS).map(([type, props]) => ({
    type,
    props: change(props),
    fallbackText: `${type} can’t be shown`,
  }));
  return [components.slice(0, 17), components.slice(17)].map((part, index) => ({
    cardId: `${cardId}-${index}`,
    type: 'GenericCard',
    ...(headline && { shell: { headline } }),
    components: part,
  }));
};
