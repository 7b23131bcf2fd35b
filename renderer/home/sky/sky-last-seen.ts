import { useEffect, useState } from 'react';

let lastSeen: Date | null = null;

/** The time that the sky showed when the user last saw it. From there it travels to the present when they come back. */
export function useSkyLastSeen(time: Date): Date | null {
  const [from] = useState(lastSeen);
  useEffect(() => {
    lastSeen = time;
  }, [time]);
  return from;
}
