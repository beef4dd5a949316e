import { QueryClientProvider } from '@tanstack/react-query';
import type { ReactNode } from 'react';

import { passengerQueries } from '@/core/data/queryClient';

export function QueryProvider({ children }: { children: ReactNode }) {
  return <QueryClientProvider client={passengerQueries}>{children}</QueryClientProvider>;
}
