/**
 * The key of the user's language model, which only the local service gets. Whoever starts other processes imports this first:
 * from then on, they don't inherit it.
 */
export const { ZELU_MODEL_KEY: modelKey } = process.env;
delete process.env.ZELU_MODEL_KEY;
