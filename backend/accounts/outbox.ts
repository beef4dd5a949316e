/** A message that would go out by e-mail. There is no mail here: the developer reads it. */
export interface Mail {
  email: string;
  kind: 'REGISTRATION' | 'PASSWORD_RESET';
  code: string;
  at: string;
}

/** Anybody can have one sent: only the last ones are kept. */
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
