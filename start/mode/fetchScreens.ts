/**
 * Loads the script of the screen at `address`, while the old screen stays in front. Otherwise,
 * browsers load it when the screen opens, and show nothing in the meantime. On phones all screens
 * are there already.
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
