import type { MemoryDocumentHead, MemoryDocumentSection } from './memory-document.ts';

/** The people of an account, as the agent server answers them. Times are in seconds. */

export interface ListedPerson {
  readonly person_id: string;
  readonly display_name: string;
  /** Who this is to the user, in the user's own words. Often empty. */
  readonly headline: string;
  /** Empty without a photo. */
  readonly avatar: string;
  /** "empty" for a document without a line. */
  readonly md_state: 'ready' | 'empty';
  readonly md_updated_at: number;
  readonly updated_at: number;
  /** Rises with each change of the lines, and with nothing else. */
  readonly content_changed_at: number;
}

/** The search for people in the apps that the user has connected. `apps` are keys, such as "googlecalendar". Where it found nobody, no time is told. */
export type PeopleDiscoveryAnswer =
  | { readonly state: 'searching'; readonly apps: readonly string[] }
  | { readonly state: 'done'; readonly apps: readonly string[]; readonly completed_at: number | null; readonly found_count: number }
  | { readonly state: 'no_apps' };

/** A request has `include_candidate` false, `cursor` (null for the first page) and `limit`. */
export const PEOPLE_LIST_PATH = '/agent/memory-people-list';

/** Whom the user met last comes first. `next_cursor` is null after the last page. */
export interface PeopleListAnswer {
  readonly people: { readonly items: readonly ListedPerson[]; readonly next_cursor: string | null };
  readonly discovery: PeopleDiscoveryAnswer;
}

export interface PersonDocumentEntry {
  readonly entry_id: string;
  /** The key of its section. */
  readonly section: string;
  /** As it is read, without marks of Markdown. */
  readonly text: string;
  /** 0 for what has none. */
  readonly date: number;
  /** "handwritten" for what the user has written here; else "listening" or "calendar". */
  readonly source: string;
  readonly source_label: string;
}

/** Something that Zelu has found since, and that contradicts what the user wrote. */
export interface PersonDocumentProposal {
  readonly candidate_id: string;
  readonly section: string;
  readonly target_entry_id: string;
  readonly text: string;
}

/** A request has `person_id`. */
export const PERSON_PATH = '/agent/memory-person-md';

export interface PersonDocumentAnswer {
  readonly person_id: string;
  /** Changes with the lines, the name and the headline, and with nothing else. */
  readonly rev: string;
  readonly display_name: string;
  readonly headline: string;
  /** Empty without a photo. */
  readonly avatar: string;
  readonly updated_at: number;
  /** "# " and the name, "## " before each section's title, "- " before each line. */
  readonly markdown: string;
  /** With the keys "about", "meetings", "promises" and "names", and those of the user. */
  readonly sections: readonly MemoryDocumentSection[];
  readonly entries: readonly PersonDocumentEntry[];
  readonly conflicts: readonly PersonDocumentProposal[];
  readonly summary: MemoryDocumentHead['summary'];
}

/**
 * Answers the document as it is then. One that has changed since `rev` refuses with `ERROR_STALE_REVISION`, and has the
 * latest one as `page` in the data of the failure.
 */
export const PERSON_EDIT_PATH = '/agent/memory-person-md-edit';

export type PersonDocumentEdit = { readonly person_id: string; readonly rev: string } & (
  | {
      readonly action: 'replace';
      readonly text: string;
      /** Without one it stays; an empty one clears it. */
      readonly headline?: string;
      /** A new name. Without one it stays. */
      readonly title?: string;
    }
  /** Takes what was found in place of the user's line, or keeps that line. `entry_id` is the `candidate_id`. */
  | { readonly action: 'resolve_conflict'; readonly entry_id: string; readonly accept: boolean }
);

export interface PersonDocumentChanged extends PersonDocumentAnswer {
  /** Lines that belong to no section. With any, nothing was saved. */
  readonly ambiguous_lines: readonly string[];
}

/** A request has `person_ids`. */
export const PEOPLE_DELETE_PATH = '/agent/memory-person-delete';

/** A request has `person_ids`, and as `target_person_id` the one of them who remains. */
export const PEOPLE_MERGE_PATH = '/agent/memory-person-merge';

export interface PeopleMergeAnswer {
  readonly person_id: string;
  readonly display_name: string;
}

/** A request has `person_id` and `display_name`. */
export const PERSON_RENAME_PATH = '/agent/memory-person-update-name';

/** A request has `person_id` and `avatar_url`: the address that the upload of a picture has answered. */
export const PERSON_AVATAR_PATH = '/agent/memory-person-avatar';

export interface PersonAvatarAnswer {
  readonly person: { readonly avatar: string };
}

/** Takes an empty request. */
export const PEOPLE_QUESTIONS_PATH = '/agent/memory-person-questions';

export interface MergeMember {
  readonly person_id: string;
  readonly display_name: string;
  /** Who or what they are known for: their headline, else "Met once, on April 23". */
  readonly description: string;
}

/** Whether two people are the same. */
export interface MergeQuestionItem {
  readonly candidate_id: string;
  readonly candidate_type: 'merge';
  /** What they share, in a sentence. */
  readonly summary: string;
  readonly target_person_ids: readonly string[];
  /** The same people: some of them are on no list yet. */
  readonly members: readonly MergeMember[];
  /** What they would be called together. */
  readonly display_name: string;
}

/** Whether several names mean one person. */
export interface SamePersonQuestionItem {
  readonly candidate_id: string;
  readonly candidate_type: 'identity';
  readonly review_kind: 'same_person';
  readonly summary: string;
  readonly same_person_review: { readonly members: readonly { readonly display_name: string }[] };
}

export interface PeopleQuestionsAnswer {
  readonly items: readonly (MergeQuestionItem | SamePersonQuestionItem)[];
  readonly pending_total: number;
}

/** Answers a question with yes: a request has `candidate_id`, and with a new name for them both `edited_display_name`. */
export const PERSON_CONFIRM_PATH = '/agent/memory-person-confirm';
/** Answers a question with no: a request has `candidate_id`. */
export const PERSON_REJECT_PATH = '/agent/memory-person-reject';

/** The longest name that people merged by a question get. */
export const LONGEST_MERGED_NAME = 60;
