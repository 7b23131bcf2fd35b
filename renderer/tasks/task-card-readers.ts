import { i18n } from '../../common/i18n/i18n.ts';
import { asRecord, isRecord, type JsonRecord, listOf, lookUp, textOf } from '../../common/loose-values.ts';
import { isZeluDeepLink, parseDeepLink } from '../ui/links/deep-link.ts';

/** What pages show of a task, read from the card that the service has for it. Malformed parts count as missing. */

/** The first text that there is under one of the keys. */
const textAt = (record: JsonRecord, keys: readonly string[]): string => keys.map((key) => textOf(record[key])).find(Boolean) ?? '';
const textsOf = (values: unknown): string[] => listOf(values).flatMap((value) => textOf(value) || []);

type Card = JsonRecord | undefined;

const shellOf = (card: Card): JsonRecord => asRecord(card?.shell) ?? {};
const slotsOf = (card: Card): JsonRecord => asRecord(card?.slots) ?? {};

export const taskCardHeadline = (card: Card): string => textOf(shellOf(card).headline);
export const taskCardContext = (card: Card): string | undefined => textOf(shellOf(card).subline) || undefined;
export const taskCardStatus = (card: Card): unknown => shellOf(card).status;
export const taskCardTimestamp = (card: Card): unknown => shellOf(card).timestamp;
export const taskCardActions = (card: Card): readonly unknown[] => listOf(asRecord(slotsOf(card).cta)?.buttons);

/** Empty texts where the task belongs to none. */
export function taskCardTopic(card: Card): { readonly id: string; readonly label: string } {
  const topic = asRecord(shellOf(card).topic);
  return { id: textOf(topic?.id), label: textOf(topic?.label) };
}

// The preview

interface PreviewComponent {
  readonly type: string;
  readonly props: JsonRecord;
  readonly fallbackText: string;
}

/** These stand for a file or a link. */
const REFERENCE_COMPONENT_TYPES = ['ReferenceItem', 'Link', 'Pdf', 'Doc', 'Slide'];
const isReference = ({ type }: PreviewComponent) => REFERENCE_COMPONENT_TYPES.includes(type);

export const taskCardPreviewComponents = (card: Card): PreviewComponent[] =>
  listOf(slotsOf(card).preview)
    .filter(isRecord)
    .map(({ type, props, fallbackText }) => ({ type: textOf(type), props: asRecord(props) ?? {}, fallbackText: textOf(fallbackText) }));

export type PreviewRow = readonly [label: string, value: string];

export const taskCardPreviewRows = (card: Card): PreviewRow[] =>
  taskCardPreviewComponents(card)
    .filter((component) => !isReference(component))
    .flatMap(previewRowsFromComponent);

export const taskCardFileNames = (card: Card): string[] =>
  taskCardPreviewComponents(card)
    .filter(isReference)
    .flatMap(({ props, fallbackText }) => textAt(props, ['name', 'title', 'subject']) || fallbackText || []);

/** The stored files among what the card refers to. */
export const taskCardFiles = (card: Card): { readonly resourceId: string; readonly name: string }[] =>
  taskCardPreviewComponents(card).flatMap(({ props, fallbackText }) => {
    const target = parseDeepLink(props.url);
    if (target?.kind !== 'detail' || target.detail.type !== 'resource') return [];
    return { resourceId: target.detail.id, name: textAt(props, ['name', 'title']) || fallbackText || i18n.t('memory.files.untitledFile') };
  });

export function taskCardEmailPreview(card: Card) {
  const props = taskCardPreviewComponents(card).find(({ type }) => type === 'Email')?.props;
  if (!props) return null;
  const texts = {
    sender: textAt(props, ['sender', 'from']),
    subject: textOf(props.subject),
    snippet: textAt(props, ['snippet', 'body', 'text']),
  };
  return { ...withoutEmpty(texts), to: textsOf(props.to) };
}

export function taskCardLocationPreview(card: Card) {
  const props = taskCardPreviewComponents(card).find(({ type }) => type === 'MapPin')?.props;
  if (!props) return null;
  return withoutEmpty({
    title: textAt(props, ['title', 'name']),
    address: textAt(props, ['address', 'subtitle']),
    mapType: textAt(props, ['mapType', 'kind']),
  });
}

const withoutEmpty = <T extends Record<string, string>>(texts: T): Partial<T> =>
  Object.fromEntries(Object.entries(texts).filter(([, text]) => text)) as Partial<T>;

export function previewRowsFromComponent({ type, props, fallbackText }: PreviewComponent): PreviewRow[] {
  switch (type) {
    case 'KVRowGroup':
      return listOf(props.rows).flatMap((row) => previewRow(textOf(asRecord(row)?.label), textOf(asRecord(row)?.value)));
    case 'Text': {
      const spans = textsOf(listOf(props.spans).map((span) => asRecord(span)?.text));
      return previewRow('', spans.join('') || textOf(props.text) || fallbackText);
    }
    case 'BulletedList':
    case 'NumberedList':
      return textsOf(listOf(props.items).map((item) => asRecord(item)?.text ?? item)).map((text) => ['', text]);
    default: {
      const url = textOf(props.url);
      const value =
        textAt(props, ['value', 'subtitle', 'source', 'snippet']) ||
        (isZeluDeepLink(url) ? '' : url) ||
        (isComponentPlaceholder(fallbackText) ? '' : fallbackText);
      return previewRow(textAt(props, ['title', 'name', 'label']), value);
    }
  }
}

/** Nothing needs to be said twice. */
export function previewRow(label: string, value: string): PreviewRow[] {
  if (!label && !value) return [];
  return [[label === value ? '' : label, value]];
}

/** Such as "[Chart]", which names a component without telling what it holds. */
const isComponentPlaceholder = (text: string) => /^\[[^\]]*\]$/.test(text);

// Where a task comes from

const CREATE_SCENE_LABEL_KEYS = {
  task: 'task.title',
  normal: 'task.title',
  topic: 'task.scene.topic',
  file: 'task.scene.file',
  people: 'task.scene.people',
  connector: 'task.scene.connector',
} as const;

/** Makes words of an identifier: "in_progress" is "In Progress". */
export const humanize = (value: string): string =>
  value
    .split(/[_\-\s]+/)
    .filter(Boolean)
    .map((word) => word.charAt(0).toUpperCase() + word.slice(1))
    .join(' ');

export function sceneTopicLabel(scene: unknown): string {
  const word = textOf(scene);
  const key = lookUp<(typeof CREATE_SCENE_LABEL_KEYS)[keyof typeof CREATE_SCENE_LABEL_KEYS]>(CREATE_SCENE_LABEL_KEYS, word);
  return key ? i18n.t(key) : humanize(word);
}

export const topicForTask = (task: { readonly create_scene?: unknown }): string =>
  sceneTopicLabel(task.create_scene) || i18n.t('task.title');
