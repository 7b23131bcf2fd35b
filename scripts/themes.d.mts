export function splitThemes(css: string): string;
