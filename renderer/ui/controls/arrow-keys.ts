/** Where a key leads from a position in a row that closes to a circle; nothing for keys without a meaning there. */
export function cyclicTarget(key: string, position: number, length: number): number | undefined {
  switch (key) {
    case 'ArrowRight':
    case 'ArrowDown':
      return (position + 1) % length;
    case 'ArrowLeft':
    case 'ArrowUp':
      return (position - 1 + length) % length;
    case 'Home':
      return 0;
    case 'End':
      return length - 1;
  }
}

export const focusButton = (row: Element | null, position: number): void => row?.querySelectorAll('button')[position]?.focus();
