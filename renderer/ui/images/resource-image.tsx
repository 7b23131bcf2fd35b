import { type ComponentProps, createContext, type ReactNode, useContext, useEffect, useEffectEvent, useState } from 'react';
import { classNames } from '../class-names.ts';
import { isSafeImageSrc } from '../links/url-safety.ts';
import styles from './resource-image.module.css';

/**
 * Pictures of outside origin. Those that the service stores can't be shown by their path, because their bytes need
 * the user's sign-in: a loader fetches them as object URLs. Each URL belongs to one picture, which releases it.
 */

/** Answers an object URL, which the caller releases. */
export type ResourceImageLoader = (resourceId: string) => Promise<string>;

const Loader = createContext<ResourceImageLoader | null>(null);

export function ResourceImageProvider({
  loadResourceImageUrl,
  children,
}: {
  loadResourceImageUrl: ResourceImageLoader;
  children: ReactNode;
}) {
  return <Loader value={loadResourceImageUrl}>{children}</Loader>;
}

const RESOURCE_PREFIX = '/agent/resource/';
const RESOURCE_PATH = /^\/agent\/resource\/([^/?#]+)([?#].*)?$/s;

/** The id that the path of a stored resource names. It may hold any text: it is a value, not a piece of a path. */
export function resourceIdFromUrl(url: string): string | null {
  const [, segment] = RESOURCE_PATH.exec(url) ?? [];
  try {
    return segment ? decodeURIComponent(segment) : null;
  } catch {
    return null;
  }
}

export interface ResourceImageProps extends Omit<ComponentProps<'img'>, 'src' | 'onLoad' | 'onError'> {
  readonly url: string;
  readonly alt: string;
  /** Told whether the picture can be seen. */
  readonly onLoad?: (loaded: boolean) => void;
}

export function ResourceImage({ url, onLoad, ...attributes }: ResourceImageProps) {
  const address = url.trim();
  const resourceId = resourceIdFromUrl(address);
  const directSource = !address.startsWith(RESOURCE_PREFIX) && isSafeImageSrc(address) ? address : undefined;
  const loadResource = useContext(Loader);
  const [resource, setResource] = useState<{ address: string; source: string }>();

  const report = useEffectEvent((loaded: boolean) => onLoad?.(loaded));

  useEffect(() => {
    if (directSource !== undefined) return;
    if (!resourceId || !loadResource) {
      report(false);
      return;
    }
    let isCurrent = true;
    let held: string | undefined;
    loadResource(resourceId).then(
      (source) => {
        if (!isCurrent) return URL.revokeObjectURL(source);
        held = source;
        setResource({ address, source });
      },
      () => isCurrent && report(false),
    );
    return () => {
      isCurrent = false;
      if (held) URL.revokeObjectURL(held);
    };
  }, [address, directSource, resourceId, loadResource]);

  const source = directSource ?? (resource?.address === address ? resource.source : undefined);
  return <LateImage key={address} {...attributes} src={source} onLoad={onLoad} />;
}

/** A picture that takes its place in the page at once, and can be seen when it has loaded. Its source may follow. */
export function LateImage({
  onLoad,
  loading = 'lazy',
  className,
  ...attributes
}: Omit<ResourceImageProps, 'url'> & { readonly src: string | undefined }) {
  /** It stays while the same picture is fetched again. */
  const [isSeen, setSeen] = useState(false);
  const settle = (loaded: boolean) => {
    setSeen(loaded);
    onLoad?.(loaded);
  };
  return (
    // biome-ignore lint/a11y/useAltText: it is among the attributes
    <img
      {...attributes}
      className={classNames(styles.image, className)}
      loading={loading}
      data-loaded={isSeen ? '' : undefined}
      onLoad={({ currentTarget }) => settle(currentTarget.naturalWidth > 0)}
      onError={() => settle(false)}
    />
  );
}
