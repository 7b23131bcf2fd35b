import { useEffect, useState } from 'react';

const FONT_READY_TIMEOUT_MS = 3000;

export const delay = (ms: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, ms));

/** Settles when the document's fonts are there, at the latest after three seconds, and never fails. */
async function fontsReady(): Promise<void> {
  const { fonts } = document as Partial<Document>;
  if (fonts?.ready) await Promise.race([fonts.ready.catch(() => {}), delay(FONT_READY_TIMEOUT_MS)]);
}

/** Whether the page can be shown without its text changing shape afterwards. */
export function useAppReady(): { readonly ready: boolean } {
  const [ready, setReady] = useState(false);
  useEffect(() => {
    let isMounted = true;
    void fontsReady().then(() => {
      if (isMounted) setReady(true);
    });
    return () => {
      isMounted = false;
    };
  }, []);
  return { ready };
}
