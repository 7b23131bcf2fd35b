import type { SkillItem } from '../../workspace/chat-records.ts';
import type { RoutineItem } from './mentions.ts';

/** What a composer can be given besides its text and files. Each is left out where its host doesn't offer it. */

export interface ComposerVoice {
  readonly status: 'idle' | 'starting' | 'recording' | 'stopping';
  /** How loud it is just now, from 0 to 1. */
  readonly level: number;
  readonly onStart: () => void;
  /** Keeps what was dictated. */
  readonly onConfirm: () => void;
  /** Puts the draft back as it was. */
  readonly onCancel: () => void;
}

export interface ComposerSkills {
  /** Those that can be chosen. */
  readonly items: readonly SkillItem[];
  /** Those whose commands are recognised in messages. */
  readonly messageItems: readonly SkillItem[];
  readonly selected: SkillItem | null;
  readonly onSelect: (skill: SkillItem | null) => void;
  readonly onOpen?: (skill: SkillItem) => void;
}

export interface ComposerRoutines {
  readonly items: readonly RoutineItem[];
  readonly selected: RoutineItem | null;
  readonly onSelect: (routine: RoutineItem | null) => void;
  readonly onOpen?: (routine: RoutineItem) => void;
}
