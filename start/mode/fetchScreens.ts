/**
 * Browsers fetch a screen's script when it is first opened, and show nothing until it is there: whoever
 * calls this first leaves the old screen in front meanwhile. On phones all screens are there already.
 */
export async function fetchScreens(address: string): Promise<void> {
  const { ctx } = await import('expo-router/_ctx');
  const files = ctx.keys().filter((file) => addressOf(file) === address);
  await Promise.all(files.map((file) => ctx(file)));
}

/** "./passenger/(tabs)/index.tsx" and "./passenger/index.tsx" both open at "/passenger". */
const addressOf = (file: string) =>
  file
    .slice(1)
    .replaceAll(/\/\([^)]*\)/g, '')
    .replace(/(\.web)?\.tsx$/, '')
    .replace(/\/index$/, '');
