import { type CSSProperties, type ReactNode, useState } from 'react';
import { ResourceImage } from '../ui/images/resource-image.tsx';

export interface SettingsFallbackImageProps {
  src: string;
  style?: CSSProperties;
  fallback: () => ReactNode;
}

/** A small picture that only decorates, or what stands for it when there is none. */
export function SettingsFallbackImage({ src, style, fallback }: SettingsFallbackImageProps) {
  const [failedSource, setFailedSource] = useState<string>();
  const source = src.trim();
  if (!source || source === failedSource) return fallback();
  return (
    <ResourceImage url={source} alt="" draggable={false} style={style} onLoad={(loaded) => setFailedSource(loaded ? undefined : source)} />
  );
}
