import { activateKeepAwakeAsync, deactivateKeepAwake } from 'expo-keep-awake';

import type { OpenPage } from './types';

const nothing = () => undefined;
const sleep = () => void deactivateKeepAwake().catch(nothing);

/** How many callers need the screen now. */
let needs = 0;

/** A phone's app only has to keep the screen on, since it also works in the background. */
export const openPage: OpenPage = {
  keepAwake(tell) {
    needs += 1;
    // If Android has closed the window but not the app, its module still believes that the screen
    // stays on, and would do nothing for the new window.
    sleep();
    activateKeepAwakeAsync().then(
      () => tell(true),
      () => tell(false),
    );
    return () => {
      needs -= 1;
      if (needs === 0) sleep();
    };
  },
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
