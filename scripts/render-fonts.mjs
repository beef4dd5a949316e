// Makes the fonts in assets/fonts/ from the complete ones, since a phone on a slow connection waits
// for them.
//   node scripts/render-fonts.mjs   after a new icon
//
// The text fonts keep the letters of most languages written in Latin script. For others, the phone
// uses its own font. The icon font keeps the icons whose names appear anywhere in the app.
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { fileURLToPath } from 'node:url';
import subsetFont from 'subset-font';

const ROOT = fileURLToPath(new URL('..', import.meta.url));
const FONTS = path.join(ROOT, 'assets', 'fonts');
const MANROPE = 'node_modules/@expo-google-fonts/manrope';
const ICONS = 'node_modules/@expo/vector-icons/build/vendor/react-native-vector-icons';
const ROOMS = ['core', 'device', 'domain', 'driver', 'passenger', 'start', 'web'];
const WEIGHTS = ['400Regular', '500Medium', '700Bold', '800ExtraBold'];
/** Latin letters, punctuation, currencies, and symbols such as arrows. */
const RANGES = [
  [0x20, 0x24f],
  [0x2000, 0x22ff],
];

const read = (file) => readFileSync(path.join(ROOT, file));
const write = (name, content) => writeFileSync(path.join(FONTS, name), content);
const textOf = (points) => String.fromCodePoint(...points);

mkdirSync(FONTS, { recursive: true });

const letters = RANGES.flatMap(([first, last]) =>
  Array.from({ length: last - first + 1 }, (_, index) => first + index),
);
for (const weight of WEIGHTS) {
  const name = `Manrope_${weight}.ttf`;
  write(name, await subsetFont(read(`${MANROPE}/${weight}/${name}`), textOf(letters)));
}

const written = new Set(
  ROOMS.flatMap((room) =>
    readdirSync(path.join(ROOT, room), { recursive: true })
      .filter((file) => /\.tsx?$/.test(file) && !/\.test\./.test(file))
      .flatMap(
        (file) =>
          read(path.join(room, file))
            .toString()
            .match(/(?<=['"])[a-z][a-z\d-]+(?=['"])/g) ?? [],
      ),
  ),
);
const whole = JSON.parse(read(`${ICONS}/glyphmaps/Ionicons.json`).toString());
// The app adds "-outline" to the name of a tab's icon while the tab isn't selected.
const isDrawn = (name) => written.has(name) || written.has(name.replace(/-outline$/, ''));
const glyphs = Object.fromEntries(Object.entries(whole).filter(([name]) => isDrawn(name)));
write(
  'icons.ttf',
  await subsetFont(read(`${ICONS}/Fonts/Ionicons.ttf`), textOf(Object.values(glyphs))),
);
write('icons.json', `${JSON.stringify(glyphs, null, 2)}\n`);
console.info(`${Object.keys(glyphs).length} icons`);
