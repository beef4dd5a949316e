/** No headers, transparent screens, and a fade between them. */
export const stackOptions = (reduceMotion: boolean) =>
  ({
    headerShown: false,
    animation: reduceMotion ? 'none' : 'fade',
    animationDuration: 220,
    contentStyle: { backgroundColor: 'transparent' },
  }) as const;
