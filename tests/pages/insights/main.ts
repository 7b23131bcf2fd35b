// What this imports has sheets of its own, which belong after those of the document.
void import('./insights-page.tsx');
