/** Thrown when the service refuses a call. `message` is the Spanish sentence for the user. */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    message: string,
    readonly reason?: string,
  ) {
    super(message);
  }
}

/**
 * Runs `task`. If it is refused, it simply doesn't happen. For actions of the simulated town, where
 * somebody else may have been quicker, and for incidents that a driver reported offline.
 */
export function unlessRefused(task: () => void): void {
  try {
    task();
  } catch (error) {
    if (!(error instanceof Refusal)) throw error;
  }
}

export const notFound = (message = 'No encontramos lo que buscas.') => new Refusal(404, message);
export const notNow = (message: string, reason?: string) => new Refusal(409, message, reason);
export const badInput = (message: string) => new Refusal(400, message);
