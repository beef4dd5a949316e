import { ProfileEmpty } from '@/core/ui/ProfileEmpty';

import type { ActivityFilter } from './entries';
import { EMPTY_TEXTS } from './texts';

export function EmptyActivity({ filter }: { filter: ActivityFilter }) {
  const [title, text] = EMPTY_TEXTS[filter];
  return <ProfileEmpty icon="receipt-outline" title={title} text={text} />;
}
