/** What the scope of a page, its fields and what sends a correction say to one another. */

/** A text as it is stored, and the part of it that an element shows. */
export interface CorrectionFieldDescriptor {
  /** The field's path in its record, such as "/summary" or "/conclusions/0". */
  readonly fieldPath: string;
  /** All of the stored text, also when the element shows one section of it. */
  readonly sourceText: string;
  /** What of `sourceText` comes before the element's part. */
  readonly prefix: string;
}

export interface CorrectionSubmission {
  readonly field: CorrectionFieldDescriptor;
  readonly selectedText: string;
  /** How many times the text stands in the element before the selection. */
  readonly renderedOccurrenceIndex: number;
  readonly correctedText: string;
}

/** What a user has selected in a field. */
export interface SelectionCapture extends Omit<CorrectionSubmission, 'correctedText'> {
  readonly fieldElement: HTMLElement;
  /** The paragraph, heading or the like that holds the selection's start. */
  readonly blockElement: HTMLElement | null;
  /** Whether the stored text reads like the drawn one. */
  readonly sourceMatch: boolean;
  readonly range: Range;
}
