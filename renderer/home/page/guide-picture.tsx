/** A phone that listens on a table. */
export const GuidePicture = () => (
  <svg width="96" height="96" viewBox="0 0 96 96" fill="none" aria-hidden>
    <circle cx="48" cy="46" r="38" fill="var(--zelu-tint-brand)" />
    <ellipse cx="48" cy="86" rx="26" ry="3.5" fill="var(--zelu-separator)" />
    <rect x="30" y="14" width="36" height="70" rx="8" fill="var(--zelu-overlay)" stroke="var(--zelu-border)" />
    <rect x="42" y="18.5" width="12" height="2.5" rx="1.25" fill="var(--zelu-default)" />
    <circle cx="48" cy="44" r="11" fill="var(--zelu-accent)" />
    <path d="M43 42.5v3M46.3 40v8M49.7 38.5v11M53 42v4" stroke="var(--zelu-accent-foreground)" strokeWidth="1.6" strokeLinecap="round" />
    <path d="M37 64h22M37 69.5h16M37 75h19" stroke="var(--zelu-default)" strokeWidth="2.4" strokeLinecap="round" />
  </svg>
);
