import { SlotBarChart, SlotLineChart, SlotThreadChart } from '../slots/charts.tsx';
import type { Draw } from './drawing.tsx';
import { chartLabels, chartSeries, firstGiven, normalizeBars, normalizeLine } from './values.ts';

export const drawChartBar: Draw = ({ props }) => {
  const series = chartSeries(props);
  const caption = firstGiven(props, ['caption', 'title']) || undefined;
  return series.length > 0 && <SlotBarChart caption={caption} bars={normalizeBars(series)} dayLabels={chartLabels(props)} />;
};

export const drawChartLine: Draw = ({ props }) => {
  const series = chartSeries(props);
  return series.length > 0 && <SlotLineChart points={normalizeLine(series)} xLabels={chartLabels(props)} />;
};

export const drawChartTrend: Draw = ({ props }) => {
  const series = chartSeries(props);
  return (
    series.length > 0 && <SlotThreadChart label={firstGiven(props, ['title', 'caption']) || undefined} points={normalizeLine(series)} />
  );
};
