import { siApple } from 'simple-icons';

export const AppleMark = () => (
  <svg viewBox="0 0 24 24" width="16" height="16" aria-hidden>
    <path d={siApple.path} fill="currentColor" />
  </svg>
);
