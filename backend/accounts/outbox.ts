/**
 * A message that would be sent by e-mail. The service sends none, so the developer reads it here.
 */
export interface Mail {
  email: string;
  kind: 'REGISTRATION' | 'PASSWORD_RESET';
  code: string;
  at: string;
}

/** Only the last ones are kept, since anybody can make the service send one. */
const MOST_MAILS = 100;

export class Outbox {
  /** Oldest first. */
  readonly mails: Mail[] = [];

  constructor(private readonly onMail?: (mail: Mail) => void) {}

  send(mail: Mail): void {
    this.mails.push(mail);
    if (this.mails.length > MOST_MAILS) this.mails.shift();
    this.onMail?.(mail);
  }

  clear(): void {
    this.mails.length = 0;
  }
}
