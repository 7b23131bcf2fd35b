import { SKILLS, type Skill, type SkillSettings } from '../assistant/skills.ts';
import { migrate, now, type Store } from '../store.ts';

const MIGRATIONS = [
  `CREATE TABLE skill (
    account INTEGER NOT NULL,
    id TEXT NOT NULL,
    title TEXT NOT NULL,
    is_active INTEGER NOT NULL,
    is_deleted INTEGER NOT NULL,
    places TEXT NOT NULL,
    most INTEGER,
    updated_at INTEGER,
    used_at INTEGER,
    PRIMARY KEY (account, id)
  ) STRICT`,
];

interface Row {
  /** Empty for the skill's own. */
  readonly title: string;
  readonly is_active: number;
  /** The mark of a deleted skill stays, so that it doesn't return. */
  readonly is_deleted: number;
  readonly places: string;
  readonly most: number | null;
  readonly updated_at: number | null;
  readonly used_at: number | null;
}

const UNCHANGED: Row = { title: '', is_active: 1, is_deleted: 0, places: '[]', most: null, updated_at: null, used_at: null };

/** A skill as one user has it, under the name that they gave it. Times are in seconds. */
export interface OwnSkill extends Skill {
  readonly isActive: boolean;
  readonly settings: SkillSettings;
  readonly updatedAt: number | null;
  readonly usedAt: number | null;
}

/** What a user can change of a skill. */
export interface SkillChange extends Partial<SkillSettings> {
  readonly title?: string;
  readonly isActive?: boolean;
}

function toOwn(skill: Skill, { title, is_active, places, most, updated_at, used_at }: Row): OwnSkill {
  return {
    ...skill,
    title: title || skill.title,
    isActive: is_active === 1,
    settings: { places: JSON.parse(places), most },
    updatedAt: updated_at,
    usedAt: used_at,
  };
}

/** The skills of all accounts: what the assistant can do, as each user has set it. */
export class Skills {
  readonly #store: Store;

  constructor(store: Store) {
    migrate(store, 'skills', MIGRATIONS);
    this.#store = store;
  }

  list(account: number): OwnSkill[] {
    return SKILLS.flatMap(({ id }) => this.find(account, id) ?? []);
  }

  /** Nothing where the user has deleted it. */
  find(account: number, id: string): OwnSkill | undefined {
    const skill = SKILLS.find((each) => each.id === id);
    const row = this.#row(account, id);
    return skill && !row.is_deleted ? toOwn(skill, row) : undefined;
  }

  change(account: number, id: string, { title, isActive, places, most }: SkillChange): void {
    this.#write(account, id, {
      ...(title !== undefined && { title }),
      ...(isActive !== undefined && { is_active: Number(isActive) }),
      ...(places && { places: JSON.stringify(places) }),
      ...(most !== undefined && { most }),
      updated_at: now(),
    });
  }

  delete(account: number, id: string): void {
    this.#write(account, id, { ...UNCHANGED, is_deleted: 1 });
  }

  /** Remembers when the user last asked for it. */
  noteUse(account: number, id: string, used_at: number): void {
    this.#write(account, id, { used_at });
  }

  #row(account: number, id: string): Row {
    return this.#store.prepare<[number, string], Row>('SELECT * FROM skill WHERE account = ? AND id = ?').get(account, id) ?? UNCHANGED;
  }

  #write(account: number, id: string, change: Partial<Row>): void {
    const write = this.#store.prepare<[object]>(
      `INSERT OR REPLACE INTO skill (account, id, title, is_active, is_deleted, places, most, updated_at, used_at)
       VALUES (:account, :id, :title, :is_active, :is_deleted, :places, :most, :updated_at, :used_at)`,
    );
    write.run({ ...this.#row(account, id), ...change, account, id });
  }
}
