import { type ComponentProps, lazy, Suspense } from 'react';

import glyphs from '@/assets/fonts/icons.json';

import { Icon, type IconName, UNHEARD } from './Icon';

const AnyIcon = lazy(() => import('@expo/vector-icons/Ionicons'));

type Props = Omit<ComponentProps<typeof Icon>, 'name'> & { name: string };

/** An icon whose name comes from the service. It may be one that the app itself never draws. */
export function ServiceIcon({ name, ...props }: Props) {
  if (name in glyphs) return <Icon name={name as IconName} {...props} />;
  return (
    <Suspense fallback={null}>
      <AnyIcon name={name as ComponentProps<typeof AnyIcon>['name']} {...UNHEARD} {...props} />
    </Suspense>
  );
}
