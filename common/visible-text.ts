/** Whether readers see anything of a text. What was pasted can hold nothing but signs without a width. */
export const isVisibleText = (text: string): boolean => /[^\s\p{Default_Ignorable_Code_Point}]/u.test(text);

/** Whoever has written a text that stands within others could turn the direction of the letters that follow it. */
export const withoutDirectionSigns = (text: string): string => text.replace(/\p{Bidi_Control}/gu, '');
