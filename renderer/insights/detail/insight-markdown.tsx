import { useMemo, useState } from 'react';
import { CorrectionField } from '../../content/correction/correction-scope.tsx';
import { imageViewerTriggerProps } from '../../content/images/image-viewer.ts';
import { Markdown } from '../../content/markdown/markdown.tsx';
import { ImageFallback } from '../../ui/files/image-fallback.tsx';
import { ForeignImage } from '../../ui/images/foreign-image.tsx';

export interface BlockMarkdownProps {
  value: string;
  /** Where the text stands in the server's answer; without it, it can't be corrected. */
  fieldPath?: string | undefined;
}

/** A text of an insight. */
export function BlockMarkdown({ value, fieldPath }: BlockMarkdownProps) {
  const descriptor = useMemo(() => ({ fieldPath: fieldPath ?? '', sourceText: value, prefix: '' }), [fieldPath, value]);
  const text = <Markdown text={value} appear={false} strikeThrough={false} renderImage={renderInsightMarkdownImage} />;
  return fieldPath ? <CorrectionField descriptor={descriptor}>{text}</CorrectionField> : text;
}

export const renderInsightMarkdownImage = (src: string, alt: string) => <InsightMarkdownImage key={src} src={src} alt={alt} />;

export function InsightMarkdownImage({ src, alt }: { src: string; alt: string }) {
  const [failed, setFailed] = useState(false);
  if (failed) return <ImageFallback variant="preview" onRetry={() => setFailed(false)} />;
  const trigger = imageViewerTriggerProps({ src, ...(alt && { name: alt }) });
  return <ForeignImage {...trigger} url={src} alt={alt} loading="eager" draggable={false} onLoad={(loaded) => setFailed(!loaded)} />;
}
