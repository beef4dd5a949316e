import type { UseQueryResult } from '@tanstack/react-query';
import type { ReactNode } from 'react';

import { isWaiting } from '@/core/data/useScreenQuery';
import { ProfilePageHeader } from '@/core/ui/ProfilePageHeader';
import { LoadingState } from '@/passenger/kit/LoadingState';
import { OfflineBar } from '@/passenger/kit/OfflineBar';
import { Screen } from '@/passenger/kit/Screen';

import { FailedPage } from './FailedPage';

interface Props<Answer> {
  query: UseQueryResult<Answer>;
  title: string;
  subtitle: string;
  /** Shown while the first answer is loading. */
  waiting: string;
  /** Whether pulling the page down loads it again. */
  canRefresh?: boolean;
  /** Whether a failure hides the old answer, so that nobody acts on an outdated list. */
  hidesOld?: boolean;
  children: (answer: Answer) => ReactNode;
}

/** A page of the profile that shows a single answer from the service. */
export function AnswerPage<Answer>(props: Props<Answer>) {
  const { query, title, subtitle, waiting, canRefresh = false, hidesOld = false, children } = props;
  const refetch = () => void query.refetch();
  if (isWaiting(query)) {
    return (
      <Screen>
        <LoadingState label={waiting} />
      </Screen>
    );
  }
  if (query.data === undefined || (hidesOld && query.isError)) {
    return <FailedPage error={query.error} refetch={query.refetch} />;
  }
  const pull = canRefresh ? { onRefresh: refetch, refreshing: query.isRefetching } : {};
  return (
    <Screen {...pull}>
      <OfflineBar />
      <ProfilePageHeader title={title} subtitle={subtitle} />
      {children(query.data)}
    </Screen>
  );
}
