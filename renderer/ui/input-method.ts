/** While an input method composes a word, all keys are its own, also the one that ends the word. */
export const isComposing = ({ isComposing, keyCode }: KeyboardEvent): boolean => isComposing || keyCode === 229;
