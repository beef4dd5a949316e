import type { OpenPage } from './types';

const nothing = () => undefined;

/** A phone's app needs none of this, since it also works in the background. */
export const openPage: OpenPage = {
  keepAwake: () => nothing,
  claim(_name, tell) {
    tell('unsupported');
    return nothing;
  },
  allowSound: () => nothing,
  ring: nothing,
  askBeforeLeaving: () => nothing,
  followPosition(_take, fail) {
    fail('unsupported');
    return nothing;
  },
};
