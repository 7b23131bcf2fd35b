import { cjk } from '@streamdown/cjk';
import { memo, useDeferredValue, useEffect, useMemo, useState } from 'react';
import { type AnimateOptions, Block, type BlockProps, type CodeHighlighterPlugin, type PluginConfig, Streamdown } from 'streamdown/core';
import { durationMs, easingCss, timing } from '../../../common/motion.ts';
import { Store, useStore } from '../../store.ts';
import { isOpeningLink } from '../../ui/links/deep-link.ts';
import { safeUrlTransform } from '../../ui/links/url-safety.ts';
import { codeHighlighter, DARK_THEME, LIGHT_THEME } from './code-highlighter.ts';
import { markdownComponents, markdownComponentsWithImage, type RenderImage } from './markdown-components.tsx';
import { lineBreakRemarkPlugins, plainTildeRemarkPlugins, remarkPlugins } from './parser.ts';
import { encodeZeluDeepLinks } from './product-links.ts';

/** The part of `Markdown` that needs the large libraries. It is loaded when the first text is drawn. */

// The renderer reads a block again whenever one of its settings is another object, so each is made once.

const markdownPlugins: PluginConfig = { cjk };
const highlightThemePair: [string, string] = [LIGHT_THEME, DARK_THEME];
const NO_REHYPE_PLUGINS: [] = [];

/** Only texts with code are drawn again when the highlighter has learned another language. */
const CODE_BLOCK = /```|~~~/;
const PICTURE_OR_CODE = /!\[|```|~~~/;
const noHighlighter = new Store<CodeHighlighterPlugin | undefined>(undefined);

const STREAM_ANIMATION = {
  animation: 'fadeIn',
  sep: 'word',
  stagger: 20,
  // A fast answer would fill the view with words that still wait to appear.
  maxBacklogMs: 60,
  duration: durationMs('contentSwap'),
  easing: easingCss(timing('contentSwap').easing),
} satisfies AnimateOptions;
const APPEARING_MS = STREAM_ANIMATION.maxBacklogMs + STREAM_ANIMATION.duration;
/** A paragraph that grows by more letters at once comes faster than anybody reads. Its words are simply there. */
const MOST_APPEARING = 200;

/** Nothing listens for the animation of a word, but React would search for listeners hundreds of times while a fast answer arrives. */
for (const type of ['animationstart', 'animationend'] as const)
  window.addEventListener(
    type,
    (event) => event.target instanceof HTMLElement && 'sdAnimate' in event.target.dataset && event.stopImmediatePropagation(),
    { capture: true },
  );

/**
 * One paragraph or the like. Each word is an element of its own only until all have appeared: else the end of a long answer
 * would replace thousands of them at once.
 */
const AppearingBlock = memo(function AppearingBlock({ animatePlugin, rehypePlugins, ...block }: BlockProps) {
  const { content } = block;
  const [shownContent, setShownContent] = useState<string>();
  const [drawn, setDrawn] = useState({ length: 0, isFast: false });
  const isFast = drawn.isFast || content.length - drawn.length > MOST_APPEARING;
  if (content.length !== drawn.length) setDrawn({ length: content.length, isFast });
  const isAppearing = Boolean(animatePlugin) && !isFast && content !== shownContent;
  useEffect(() => {
    if (!isAppearing) return;
    const timer = setTimeout(() => setShownContent(content), APPEARING_MS);
    return () => clearTimeout(timer);
  }, [isAppearing, content]);
  // Replacing the paragraph is faster than removing the elements of its words. One with a picture stays, or the picture would load again.
  const key = isAppearing || PICTURE_OR_CODE.test(content) ? 'appearing' : 'shown';
  return (
    <Block
      key={key}
      {...block}
      animatePlugin={isAppearing ? animatePlugin : null}
      rehypePlugins={isAppearing ? rehypePlugins : NO_REHYPE_PLUGINS}
    />
  );
});

export interface MarkdownRendererProps {
  source: string;
  className: string;
  isStreaming: boolean;
  highlightCode: boolean;
  keepLineBreaks: boolean;
  strikeThrough: boolean;
  isForeign: boolean;
  renderImage?: RenderImage | undefined;
}

export function MarkdownRenderer({
  source,
  className,
  isStreaming,
  highlightCode,
  keepLineBreaks,
  strikeThrough,
  isForeign,
  renderImage,
}: MarkdownRendererProps) {
  // At its end, a streamed text is drawn anew as a whole. That may wait for whatever the user does meanwhile.
  const isAnimated = useDeferredValue(isStreaming) || isStreaming;
  const code = useDeferredValue(useStore(highlightCode && CODE_BLOCK.test(source) ? codeHighlighter : noHighlighter));
  const plugins = useMemo(() => (code ? { ...markdownPlugins, code } : markdownPlugins), [code]);
  const text = useMemo(
    () => (isAnimated ? source : encodeZeluDeepLinks(source, isForeign ? isOpeningLink : undefined)),
    [source, isAnimated, isForeign],
  );
  const components = useMemo(() => (renderImage ? markdownComponentsWithImage(renderImage) : markdownComponents), [renderImage]);
  return (
    <Streamdown
      className={className}
      data-streaming={isAnimated || undefined}
      skipHtml
      dir="auto"
      animated={isAnimated && STREAM_ANIMATION}
      isAnimating={isAnimated}
      controls={false}
      lineNumbers={false}
      codeBlockMaxHeight="none"
      tableMaxHeight="none"
      shikiTheme={code && highlightThemePair}
      plugins={plugins}
      urlTransform={safeUrlTransform}
      components={components}
      remarkPlugins={keepLineBreaks ? lineBreakRemarkPlugins : strikeThrough ? remarkPlugins : plainTildeRemarkPlugins}
      rehypePlugins={NO_REHYPE_PLUGINS}
      BlockComponent={AppearingBlock}
    >
      {text}
    </Streamdown>
  );
}
