import type { ComponentProps } from 'react';

/** The word mark, drawn on a ground of 58 by 36. The start-up splash in index.html holds a copy for the time before any script. */
export const ZELU_LOGO_PATH =
  'M3 12H16V15.4L8.6 24H16V28H2.6V24.6L10 16H3ZM33.85 21.6H22.12A4.2 4.2 0 0 0 28.97 22.97L31.66 25.66A8 8 0 1 1 33.85 21.6ZM22.2 18.2H29.8A4.2 4.2 0 0 0 22.2 18.2ZM36.8 5H41.2V28H36.8ZM44.4 12H48.8V21.6A2 2 0 0 0 52.8 21.6V12H57.2V21.6A6.4 6.4 0 0 1 44.4 21.6Z';

export function ZeluLogo(attributes: ComponentProps<'svg'>) {
  return (
    <svg viewBox="0 0 58 36" fill="none" role="img" aria-label={PRODUCT_NAME} {...attributes}>
      <path d={ZELU_LOGO_PATH} fill="currentColor" fillRule="evenodd" />
    </svg>
  );
}

/** The same in every language. */
export const PRODUCT_NAME = 'Zelu';
