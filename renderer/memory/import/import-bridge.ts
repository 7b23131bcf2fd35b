import type { ZeluMethods } from '../../../bridge/contract.ts';

export type MemoryImportBridge = NonNullable<ZeluMethods['memoryImport']>;

export const getMemoryImportBridge = (): MemoryImportBridge | undefined => window.zelu?.memoryImport;
