import { keepOneMapLibrary } from './withOneMapLibrary';

const TEMPLATE = `android {
    namespace "ve.kelto.app"
}

dependencies {
    implementation("com.facebook.react:react-android")
}
`;

test('the second map library is excluded once, however often the project is generated', () => {
  const edited = keepOneMapLibrary(TEMPLATE);
  expect(edited).toContain("module: 'play-services-maps'");
  expect(edited.match(/coreLibraryDesugaring/g)).toHaveLength(2);
  expect(keepOneMapLibrary(edited)).toBe(edited);
});

test.each(['android {', 'dependencies {'])('a template without "%s" is an error', (line) => {
  expect(() => keepOneMapLibrary(TEMPLATE.replace(line, `// ${line}`))).toThrow('build.gradle');
});
