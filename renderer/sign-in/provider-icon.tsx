import { siApple, siGoogle } from 'simple-icons';
import type { Provider } from './login-messages.ts';

const MARKS: Readonly<Record<Provider, { readonly path: string }>> = { google: siGoogle, apple: siApple };

export function ProviderIcon({ provider }: { provider: Provider }) {
  return (
    <svg viewBox="0 0 24 24" width="16" height="16" aria-hidden="true" data-provider={provider}>
      <path d={MARKS[provider].path} fill="currentColor" />
    </svg>
  );
}
