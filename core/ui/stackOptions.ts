/** Screens without headers that fade over the one background behind them all. */
export const stackOptions = (reduceMotion: boolean) =>
  ({
    headerShown: false,
    animation: reduceMotion ? 'none' : 'fade',
    animationDuration: 220,
    contentStyle: { backgroundColor: 'transparent' },
  }) as const;
