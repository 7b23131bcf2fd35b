import { useState } from 'react';
import { useSteadyRecord } from '../use-steady-record.ts';

/** The keys that are being typed, by the name of their app. They stay for as long as the page that holds them. */
export interface ConnectorApiKeyDrafts {
  /** The app whose form is open. */
  readonly openName: string | null;
  readonly values: Readonly<Record<string, string>>;
  onOpen(name: string): void;
  onClose(name: string, options?: { readonly discardDraft?: boolean }): void;
  onChange(name: string, apiKey: string): void;
}

export function useApiKeyDrafts(): ConnectorApiKeyDrafts {
  const [openName, setOpenName] = useState<string | null>(null);
  const [values, setValues] = useState<Readonly<Record<string, string>>>({});
  return useSteadyRecord({
    openName,
    values,
    onOpen: setOpenName,
    onClose(name: string, { discardDraft = false }: { readonly discardDraft?: boolean } = {}) {
      setOpenName((open) => (open === name ? null : open));
      if (discardDraft) setValues(({ [name]: _, ...others }) => others);
    },
    onChange: (name: string, apiKey: string) => setValues((values) => ({ ...values, [name]: apiKey })),
  });
}
