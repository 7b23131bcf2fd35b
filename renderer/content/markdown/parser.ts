import { cjk } from '@streamdown/cjk';
import type { Nodes, Root } from 'mdast';
import { htmlFlow } from 'micromark-core-commonmark';
import remarkParse from 'remark-parse';
import { defaultRemarkPlugins } from 'streamdown/core';
import { type PluggableList, type Processor, unified } from 'unified';

/**
 * How assistants' markdown is read. What is drawn and what is rewritten beforehand go by the same plug-ins,
 * or the positions in the text would not agree.
 */

type Construct = typeof htmlFlow;
type State = Parameters<Construct['tokenize']>[1];
type Code = Parameters<State>[0];

const LESS_THAN = 60;

/** Looks ahead for an opening or closing quote tag. */
const quoteTag: Construct = {
  partial: true,
  tokenize(effects, ok, nok) {
    let read = '';
    return (code) => {
      effects.enter('htmlFlowData');
      return next(code);
    };
    function next(code: Code): ReturnType<State> {
      // Blanks and line ends have negative codes.
      if (code !== null) read += code < 0 ? ' ' : String.fromCharCode(code);
      const isQuote = /^<\/?quote[\s/>]/i.test(read);
      if (isQuote || code === null || !/^<\/?(q(u(o(te?)?)?)?)?$/i.test(read)) {
        effects.exit('htmlFlowData');
        return isQuote ? ok(code) : nok(code);
      }
      effects.consume(code);
      return next;
    }
  },
};

/** A line that begins with a tag makes all up to the next empty line HTML, which isn't drawn. A quote is text. */
const htmlBlock: Construct = {
  ...htmlFlow,
  name: 'htmlBlock',
  tokenize(effects, ok, nok) {
    return effects.check(quoteTag, nok, htmlFlow.tokenize.call(this, effects, ok, nok));
  },
};

function quotesAreText(this: Processor): void {
  const data = this.data();
  data.micromarkExtensions ??= [];
  data.micromarkExtensions.push({ disable: { null: ['htmlFlow'] }, flow: { [LESS_THAN]: htmlBlock } });
}

function tildesAreText(this: Processor): void {
  const data = this.data();
  data.micromarkExtensions ??= [];
  data.micromarkExtensions.push({ disable: { null: ['strikethrough'] } });
}

/** Leaves tags out, with the paragraphs that held nothing else. A tag for a line break is one, or words would join. */
function withoutHtml() {
  return (root: Root) =>
    rewriteChildren(root, (node) => {
      if (node.type === 'html') return /^<br\s*\/?>$/i.test(node.value) ? [{ type: 'break' }] : [];
      return node.type === 'paragraph' && node.children.length === 0 ? [] : [node];
    });
}

function withLineBreaks() {
  return (root: Root) =>
    rewriteChildren(root, (node) => {
      if (node.type !== 'text') return [node];
      return node.value
        .split(/[ \t]*\r?\n/)
        .flatMap((value, index): Nodes[] => [...(index ? [{ type: 'break' as const }] : []), { type: 'text', value }]);
    });
}

/** Puts what `rewrite` answers in the place of each node, children first. */
function rewriteChildren(node: Nodes, rewrite: (child: Nodes) => Nodes[]): void {
  if (!('children' in node)) return;
  for (const child of node.children) rewriteChildren(child, rewrite);
  node.children = node.children.flatMap(rewrite) as typeof node.children;
}

export const remarkPlugins: PluggableList = [...Object.values(defaultRemarkPlugins), quotesAreText, withoutHtml];
export const lineBreakRemarkPlugins: PluggableList = [...remarkPlugins, withLineBreaks];
export const plainTildeRemarkPlugins: PluggableList = [...remarkPlugins, tildesAreText];

const parser = unified()
  .use(remarkParse)
  .use([...cjk.remarkPluginsBefore, ...remarkPlugins, ...cjk.remarkPluginsAfter])
  .freeze();

/** The tree as written, HTML included. */
export const parseMarkdown = (source: string): Root => parser.parse(source);
