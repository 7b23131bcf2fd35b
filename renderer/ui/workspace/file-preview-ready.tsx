import { createContext, type ReactNode, useContext, useEffect } from 'react';

const OnReady = createContext<(() => void) | null>(null);

/** Learns when the file preview inside has been drawn. */
export function FilePreviewReadyProvider({ onReady, children }: { onReady: () => void; children: ReactNode }) {
  return <OnReady value={onReady}>{children}</OnReady>;
}

/** Every file preview says with this whether its content is drawn. */
export function useFilePreviewReady(ready: boolean): void {
  const onReady = useContext(OnReady);
  useEffect(() => {
    if (!ready || !onReady) return;
    const frame = requestAnimationFrame(onReady);
    return () => cancelAnimationFrame(frame);
  }, [ready, onReady]);
}
