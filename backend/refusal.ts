/** A call that the service turns down, with the Spanish sentence that the user reads. */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    message: string,
    readonly reason?: string,
  ) {
    super(message);
  }
}

/** For deeds of the simulated town: when somebody else was quicker, the deed simply doesn't happen. */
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
