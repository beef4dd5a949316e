import type { Messenger } from './messenger';

/** For each event of a topic, the function that tells people about it. */
export type News<Event extends { type: string }> = {
  [Type in Event['type']]: (
    messenger: Messenger,
    event: Event extends { type: infer Own } ? (Type extends Own ? Event : never) : never,
  ) => void;
};
