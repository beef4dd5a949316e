import { onlineManager } from '@tanstack/react-query';

import './queryClient';

test('a computer that calls itself offline still asks the service that runs on it', () => {
  window.dispatchEvent(new Event('offline'));
  expect(onlineManager.isOnline()).toBe(true);
});
