import {
  defaultValueCtx,
  Editor,
  editorViewCtx,
  editorViewOptionsCtx,
  marksCtx,
  nodesCtx,
  parserCtx,
  remarkCtx,
  remarkStringifyOptionsCtx,
  rootCtx,
  serializerCtx,
} from '@milkdown/kit/core';
import type { Ctx } from '@milkdown/kit/ctx';
import { clipboard } from '@milkdown/kit/plugin/clipboard';
import { history } from '@milkdown/kit/plugin/history';
import { commonmark, linkSchema, remarkPreserveEmptyLinePlugin } from '@milkdown/kit/preset/commonmark';
import { gfm, remarkGFMPlugin } from '@milkdown/kit/preset/gfm';
import { setBlockType } from '@milkdown/kit/prose/commands';
import { redo, redoDepth, undo, undoDepth } from '@milkdown/kit/prose/history';
import { type AttributeSpec, Fragment, type Node, Slice } from '@milkdown/kit/prose/model';
import { type Command, Plugin, Selection, TextSelection } from '@milkdown/kit/prose/state';
import { fixTables } from '@milkdown/kit/prose/tables';
import { Decoration, DecorationSet, type EditorView } from '@milkdown/kit/prose/view';
import type { RemarkParser } from '@milkdown/kit/transformer';
import { $prose, $remark } from '@milkdown/kit/utils';
import { cjk } from '@streamdown/cjk';
import type { Delete, Nodes, Root } from 'mdast';
import type { Processor } from 'unified';
import { sameEnds } from '../../../common/common-lines.ts';
import { i18n } from '../../../common/i18n/i18n.ts';
import { markdownDocumentClass } from '../../content/markdown/document-class.ts';
import { classNames } from '../../ui/class-names.ts';
import type { EditorProgress, MarkdownEditing } from './editor-handle.ts';
import { editorPictures } from './editor-pictures.ts';
import styles from './markdown-editor.module.css';
import { WrittenText } from './written-text.ts';

/** The editor itself, with its large library: import this on demand. */

/** An empty paragraph is only a step on the way to the next one. Markdown has none, and HTML in its place would stay in the text. */
const withoutEmptyLines = commonmark.filter((plugin) => !([remarkPreserveEmptyLinePlugin].flat() as unknown[]).includes(plugin));

/** The page follows its links wherever they are clicked. In a text that is being written, a click places the caret. */
const quietLinks = linkSchema.extendSchema((base) => (ctx) => {
  const schema = base(ctx);
  return {
    ...schema,
    // What is written behind a link isn't part of it.
    inclusive: false,
    parseDOM: [
      { tag: 'a[data-href]', getAttrs: ({ dataset, title }) => ({ href: dataset.href ?? '', title: title || null }) },
      ...(schema.parseDOM ?? []),
    ],
    toDOM: ({ attrs: { href, title } }) => ['a', { 'data-href': href, title }, 0],
  };
});

/**
 * The toolkit gives its own lists, pictures and blocks of code attributes that their declarations refuse, and then leaves
 * them out of the text. So nothing is checked.
 */
async function acceptAllAttributes(ctx: Ctx): Promise<void> {
  // By then, all have been declared.
  await Promise.resolve();
  const unchecked = <Spec extends { attrs?: Record<string, AttributeSpec> }>([id, spec]: [string, Spec]): [string, Spec] => [
    id,
    { ...spec, attrs: Object.fromEntries(Object.entries(spec.attrs ?? {}).map(([name, { validate, ...attr }]) => [name, attr])) },
  ];
  ctx.update(nodesCtx, (nodes) => nodes.map(unchecked));
  ctx.update(marksCtx, (marks) => marks.map(unchecked));
}

/** The toolkit says as a text whether there are empty lines in a list, which then counts as true in any case. */
function emptyLinesBetween(left: Nodes, right: Nodes, parent: Nodes): number | undefined {
  if (!('spread' in parent) || (left.type === 'paragraph' && right.type === 'paragraph')) return undefined;
  return String(parent.spread) === 'true' ? 1 : 0;
}

/** The toolkit puts a backslash before each "&" that a letter follows. Only one that begins the name of a sign needs it. */
const NEEDLESS_ESCAPE = /\\&(?!#?\w+;)/g;

/**
 * Between Chinese, Japanese and Korean letters, signs for bold text are read as everywhere else in Zelu. The toolkit
 * writes them as they were, without the help of these plug-ins.
 */
const cjkText = $remark(
  'cjkText',
  () =>
    function (this: Processor) {
      const data = this.data();
      const writers = [...(data.toMarkdownExtensions ?? [])];
      const plugins = [...cjk.remarkPluginsBefore, ...cjk.remarkPluginsAfter] as ((
        this: Processor,
      ) => ((tree: Root) => void) | undefined)[];
      const transformers = plugins.map((plugin) => plugin.call(this));
      data.toMarkdownExtensions = writers;
      return (tree: Root) => {
        for (const transform of transformers) transform?.(tree);
      };
    },
);

/** Lists go on with the sign that they have. */
const bulletIn = (text: string) => (/^ {0,3}([-*+])[ \t]+(?![-*+\s])/m.exec(text)?.[1] ?? '-') as '-' | '*' | '+';

/** `onProgress` is called after each change, also of the caret. */
export async function createMarkdownEditing(text: string, onProgress: (progress: EditorProgress) => void): Promise<MarkdownEditing> {
  const element = document.createElement('div');
  let beginning: Node | undefined;
  let isEditable = true;
  let marked: { readonly index: number; readonly attributes: Readonly<Record<string, string>> } | undefined;
  const observer = $prose(
    () =>
      new Plugin({
        view: () => ({
          update: ({ state }) =>
            onProgress({ canUndo: undoDepth(state) > 0, canRedo: redoDepth(state) > 0, isChanged: beginning?.eq(state.doc) === false }),
        }),
      }),
  );
  const editor = await Editor.make()
    .config((ctx) => {
      ctx.set(rootCtx, element);
      ctx.set(defaultValueCtx, text);
      ctx.update(remarkStringifyOptionsCtx, ({ handlers, ...options }) => ({
        ...options,
        bullet: bulletIn(text),
        join: [emptyLinesBetween],
        handlers: {
          ...handlers,
          text: (...text) => handlers?.text?.(...text).replace(NEEDLESS_ESCAPE, '&') ?? '',
          delete: (node: Delete, _, state, info) => `~~${state.containerPhrasing(node, { ...info, before: '~', after: '~' })}~~`,
        },
      }));
      // Otherwise a longer word in one line would change all lines of its table.
      ctx.set(remarkGFMPlugin.options.key, { tablePipeAlign: false });
      ctx.update(editorViewOptionsCtx, (options) => ({
        ...options,
        editable: () => isEditable,
        decorations({ doc }) {
          const block = marked && doc.maybeChild(marked.index);
          if (!marked || !block) return null;
          const start = startOfBlock(doc, marked.index);
          return DecorationSet.create(doc, [Decoration.node(start, start + block.nodeSize, marked.attributes)]);
        },
        attributes: {
          class: classNames(markdownDocumentClass, styles.text),
          'aria-label': i18n.t('memory.files.editor.title'),
          'aria-multiline': 'true',
          'data-markdown-editor': 'true',
          spellcheck: 'false',
        },
      }));
    })
    .config(acceptAllAttributes)
    .use([withoutEmptyLines, gfm, cjkText, quietLinks, editorPictures, history, clipboard, observer].flat())
    .create();

  const view = editor.ctx.get(editorViewCtx);
  const serialize = editor.ctx.get(serializerCtx);
  // Otherwise the editor would do it once somebody types in a table, and take that for their change.
  const mended = fixTables(view.state);
  if (mended) view.dispatch(mended.setMeta('addToHistory', false));
  beginning = view.state.doc;
  const opened = beginning;
  let writtenText: WrittenText | undefined;
  let written: { readonly doc: Node; readonly markdown: string } | undefined;
  /** The view asks anew what it was given as functions. */
  const redraw = () => view.setProps({});
  const run = (command: Command) => void command(view.state, view.dispatch, view);

  return {
    element,
    undo: () => run(undo),
    redo: () => run(redo),
    focus() {
      view.focus();
      view.dispatch(view.state.tr.scrollIntoView());
    },
    beginAt(block) {
      const { doc, selection, tr } = view.state;
      if (!selection.eq(Selection.atStart(doc))) return;
      view.dispatch(tr.setSelection(Selection.near(doc.resolve(view.posAtDOM(block, 0)))));
    },
    read() {
      const { doc } = view.state;
      if (beginning?.eq(doc)) return { markdown: text, pristine: true };
      writtenText ??= new WrittenText(text, opened.children, {
        parse: (markdown) => editor.ctx.get(parserCtx)(markdown).children,
        serialize: (blocks) => serialize(doc.type.create(null, blocks)),
        placesOf: (markdown) => placesOfBlocks(editor.ctx.get(remarkCtx), markdown),
      });
      // A save asks twice, and a long text takes its time.
      if (written?.doc !== doc) written = { doc, markdown: writtenText.write(doc.children) };
      return { markdown: written.markdown, pristine: written.markdown === text };
    },
    readChange() {
      const { doc } = view.state;
      if (beginning?.eq(doc)) return undefined;
      const [start, end] = sameEnds(opened.children, doc.children);
      return { start, end, blocks: doc.children.slice(start, doc.childCount - end).map((block) => block.toJSON()) };
    },
    applyChange({ start, end, blocks }) {
      const { doc, schema, tr } = view.state;
      const changed = Fragment.from(blocks.map((block) => schema.nodeFromJSON(block)));
      view.dispatch(tr.replace(startOfBlock(doc, start), startOfBlock(doc, doc.childCount - end), new Slice(changed, 0, 0)));
    },
    readOwnForm: () => serialize(opened),
    setBlockFormat(format, blockIndex) {
      if (!placeCaretInBlock(view, blockIndex)) return;
      const { heading, paragraph } = view.state.schema.nodes;
      if (format === 'heading' && heading) run(setBlockType(heading, { level: 2 }));
      if (format === 'paragraph' && paragraph) run(setBlockType(paragraph));
      view.focus();
    },
    placeCaretInSection(title) {
      const section = findSection(view.state.doc, title);
      if (!section) return false;
      const { tr, schema } = view.state;
      if (section.lastText === undefined && schema.nodes.paragraph) {
        tr.insert(section.afterHeading, schema.nodes.paragraph.create()).setMeta('addToHistory', false);
        // Nobody has typed anything yet.
        if (beginning?.eq(view.state.doc)) beginning = tr.doc;
      }
      view.dispatch(tr.setSelection(TextSelection.create(tr.doc, section.lastText ?? section.afterHeading + 1)));
      (view.nodeDOM(section.heading) as Element).scrollIntoView({ block: 'start' });
      view.focus();
      view.dispatch(view.state.tr.scrollIntoView());
      return true;
    },
    markBlock(index, attributes = {}) {
      marked = index === undefined ? undefined : { index, attributes };
      redraw();
    },
    setReadOnly(readOnly) {
      isEditable = !readOnly;
      redraw();
    },
    destroy() {
      // The page may still fade it out.
      const remains = element.cloneNode(true).childNodes;
      void editor.destroy().then(() => element.replaceChildren(...remains));
    },
  };
}

function placesOfBlocks(remark: RemarkParser, markdown: string) {
  const { children } = remark.runSync(remark.parse(markdown), markdown) as Root;
  return children.map(({ position }) => {
    const [start = 0, end = 0] = [position?.start.offset, position?.end.offset];
    // What a line begins with says which items of a list belong together.
    return { start: start - (/[ \t]*$/.exec(markdown.slice(0, start))?.[0].length ?? 0), end };
  });
}

/** Answers false, and does nothing, where there is no paragraph or heading. */
function placeCaretInBlock({ state, dispatch }: EditorView, index: number): boolean {
  const block = state.doc.maybeChild(index);
  if (!block || !['paragraph', 'heading'].includes(block.type.name)) return false;
  dispatch(state.tr.setSelection(TextSelection.create(state.doc, startOfBlock(state.doc, index) + 1)));
  return true;
}

function startOfBlock(doc: Node, index: number): number {
  let start = 0;
  for (let before = 0; before < index; before++) start += doc.child(before).nodeSize;
  return start;
}

interface Section {
  readonly heading: number;
  readonly afterHeading: number;
  /** The end of the last paragraph or the like below the heading, where there is one. */
  readonly lastText: number | undefined;
}

/** Where a heading of the outermost level stands, and what is under it, up to the next one that isn't below it. */
function findSection(doc: Node, title: string): Section | undefined {
  const levelOf = ({ type, attrs }: Node) => (type.name === 'heading' ? Number(attrs.level) : Number.POSITIVE_INFINITY);
  const index = doc.children.findIndex((block) => block.type.name === 'heading' && block.textContent.trim() === title);
  const heading = doc.maybeChild(index);
  if (!heading) return undefined;
  const next = doc.children.findIndex((block, at) => at > index && levelOf(block) <= levelOf(heading));
  const [start, end] = [startOfBlock(doc, index), next === -1 ? doc.content.size : startOfBlock(doc, next)];
  const afterHeading = start + heading.nodeSize;
  let lastText: number | undefined;
  doc.nodesBetween(afterHeading, end, (node, at) => {
    if (node.isTextblock && at >= afterHeading) lastText = at + 1 + node.content.size;
  });
  return { heading: start, afterHeading, lastText };
}
