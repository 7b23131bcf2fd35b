import type { MemorySection } from '../workspace/navigation/targets.ts';

/** What the pages of the memory draw of it, with all texts as they are to be read. */

/** One part of the memory, as the overview shows it. */
export interface MemoryDirectoryTile {
  readonly id: MemorySection;
  readonly label: string;
  /** A name of `memoryIcons`. */
  readonly icon: string;
  /** Absent while nobody knows it. */
  readonly count?: string;
  /** Takes the place of the count. */
  readonly badge?: string;
  /** Only of "About you": other tools are handing over what they know. */
  readonly importing?: true | 'waiting';
}

/** A skill of the samples. */
export interface SampleSkill {
  readonly id: string;
  readonly name: string;
  readonly icon: string;
  readonly stage: string;
  readonly used: string;
  readonly desc: string;
}

/** A file of the samples. */
export interface SampleFile {
  readonly id: string;
  readonly name: string;
  readonly type: string;
  readonly meta: string;
  readonly topic: string;
  readonly time: string;
}

export interface MemorySectionData {
  readonly dirs: readonly MemoryDirectoryTile[];
  // Pages that read the service have no samples.
  readonly skills: readonly SampleSkill[];
  readonly files: readonly SampleFile[];
}

export const EMPTY_MEMORY: MemorySectionData = { dirs: [], skills: [], files: [] };
