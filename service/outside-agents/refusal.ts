import type { AgentOutcome } from '../../common/services/outside-agents/outcomes.ts';

/** Why something can't be done for an outside agent or its user. */
export class AgentRefusal extends Error {
  readonly outcome: AgentOutcome;
  readonly retryAfterSeconds: number | undefined;

  constructor(outcome: AgentOutcome, message: string, retryAfterSeconds?: number) {
    super(message);
    this.name = 'AgentRefusal';
    this.outcome = outcome;
    this.retryAfterSeconds = retryAfterSeconds;
  }
}
