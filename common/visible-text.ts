/** Whether readers see anything of a text. What was pasted can hold nothing but signs without a width. */
export const isVisibleText = (text: string): boolean => /[^\s\p{Default_Ignorable_Code_Point}]/u.test(text);
