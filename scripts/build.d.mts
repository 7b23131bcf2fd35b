export const root: string;
export const buildDirectory: string;
export function build(): Promise<void>;
export function buildPages(folder: string, outDir: string): Promise<void>;
export function isBuilt(): boolean;
/** Names the present state of files and folders of the project. */
export function stampOf(paths: readonly string[]): string;
