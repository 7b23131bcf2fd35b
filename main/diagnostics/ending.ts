let isTaken = false;

/**
 * Zelu ends or starts anew of itself only once, whatever gives the reason. Answers whether the caller may;
 * one that then doesn't end Zelu gives the right back.
 */
export function claimEnding(): boolean {
  if (isTaken) return false;
  isTaken = true;
  return true;
}

export function releaseEnding(): void {
  isTaken = false;
}
