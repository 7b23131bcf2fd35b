export function buildPages(folder: string, outDir: string): Promise<void>;
