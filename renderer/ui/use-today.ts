import { useEffect, useState } from 'react';
import { onReturnToWindow } from '../on-return.ts';

const startOfDay = (): number => new Date().setHours(0, 0, 0, 0);

function startOfTomorrow(today: number): number {
  const date = new Date(today);
  return date.setDate(date.getDate() + 1);
}

/** The beginning of the present day, for what a page says of dates: "tomorrow" is only true until midnight. */
export function useToday(): number {
  const [today, setToday] = useState(startOfDay);
  useEffect(() => {
    const update = () => setToday(startOfDay());
    update();
    const timer = setTimeout(update, startOfTomorrow(today) - Date.now());
    // While the computer sleeps, its timers stand still.
    const stopListening = onReturnToWindow(update);
    return () => {
      clearTimeout(timer);
      stopListening();
    };
  }, [today]);
  return today;
}
