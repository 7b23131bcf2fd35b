import { area, post, request } from '../area.ts';

const form = post('/agent/card-form', request({ form: {} }));
const formState = post('/agent/card-form-state', request({ card_ids: [] }));

/** The forms on the agent's cards, on the agent server. `action` and `actionState` are older names. */
export class CardApi extends area({ form, formState, action: form, actionState: formState }) {}
