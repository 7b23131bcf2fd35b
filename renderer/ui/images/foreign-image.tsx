import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { isSafeImageSrc } from '../links/url-safety.ts';
import { LateImage, ResourceImage, type ResourceImageProps } from './resource-image.tsx';
import { forgetWebPicture, keptWebPicture, loadWebPicture, webAddressOf } from './web-pictures.ts';

/** A picture whose address stands in a text that anybody may have written. */
export function ForeignImage(props: ResourceImageProps) {
  const address = isSafeImageSrc(props.url) ? webAddressOf(props.url) : undefined;
  return address ? <WebImage key={address} {...props} url={address} /> : <ResourceImage {...props} />;
}

/** So far beyond the edge of what the user sees, pictures begin to load. */
const NEAR = '1000px';

function WebImage({ url: address, onLoad, ...attributes }: ResourceImageProps) {
  const image = useRef<HTMLImageElement>(null);
  const [source, setSource] = useState(() => keptWebPicture(address));
  const isWanted = source === undefined;
  const isLazy = attributes.loading !== 'eager';

  const settle = (loaded: boolean) => {
    // Another attempt is to fetch it anew.
    if (!loaded) forgetWebPicture(address);
    onLoad?.(loaded);
  };
  const fail = useEffectEvent(() => settle(false));
  useEffect(() => {
    if (!isWanted || !image.current) return;
    let isCurrent = true;
    const observer = new IntersectionObserver(
      (entries) => {
        if (isLazy && !entries.some(({ isIntersecting }) => isIntersecting)) return;
        observer.disconnect();
        loadWebPicture(address).then(
          (url) => isCurrent && setSource(url),
          () => isCurrent && fail(),
        );
      },
      { rootMargin: NEAR, scrollMargin: NEAR },
    );
    observer.observe(image.current);
    return () => {
      isCurrent = false;
      observer.disconnect();
    };
  }, [address, isWanted, isLazy]);

  return <LateImage ref={image} {...attributes} src={source} onLoad={settle} />;
}
