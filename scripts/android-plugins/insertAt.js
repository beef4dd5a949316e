/**
 * Changes a generated file at a line that its template is known to have.
 *
 * @param {string} text
 * @param {RegExp} anchor
 * @param {(anchor: string) => string} insert
 */
exports.insertAt = (text, anchor, insert) => {
  if (!anchor.test(text)) {
    throw new Error(
      `android/app/build.gradle has no line like ${anchor}. The template of the Android project has changed: mend the plugin.`,
    );
  }
  return text.replace(anchor, insert);
};
