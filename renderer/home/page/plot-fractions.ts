/** Places values between 0 and 1: measured from zero, as the height of a bar is, or between the least and the greatest. */
export function plotFractions(series: readonly number[], fromZero: boolean): readonly number[] {
  const greatest = series.reduce((a, b) => Math.max(a, b), Number.NEGATIVE_INFINITY);
  if (fromZero) return series.map((value) => (greatest > 0 ? Math.max(0, value) / greatest : 0));
  const least = series.reduce((a, b) => Math.min(a, b), Number.POSITIVE_INFINITY);
  return series.map((value) => (greatest === least ? 0.5 : (value - least) / (greatest - least)));
}
