import type { Messenger } from './messenger';

/** What each event of a topic means for people. */
export type News<Event extends { type: string }> = {
  [Type in Event['type']]: (
    messenger: Messenger,
    event: Event extends { type: infer Own } ? (Type extends Own ? Event : never) : never,
  ) => void;
};
