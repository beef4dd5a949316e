/** The colours of the navigator's own controls, on phones that show them at all. */
export const guidanceColors = (isDark: boolean) => ({
  primary: isDark ? '#07111F' : '#071E46',
  secondary: isDark ? '#0C192B' : '#FFFFFF',
  text: isDark ? '#F5F8FC' : '#071E46',
  distance: '#B6F000',
  header: '#071E46',
});

export const TEXT_SIZES = {
  headerDistanceValueTextSize: '20f',
  headerDistanceUnitsTextSize: '9f',
  headerInstructionsFirstRowTextSize: '14f',
  headerNextStepTextSize: '11f',
  headerInstructionsSecondRowTextSize: '12f',
};
