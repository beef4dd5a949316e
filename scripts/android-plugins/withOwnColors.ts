import { AndroidConfig, type ConfigPlugin, withAndroidStyles } from 'expo/config-plugins';

/**
 * While the phone is dark, some makers' Android recolours every light app, and some texts become
 * unreadable. Kelto has dark colours of its own, for drivers and passengers who choose them.
 */
const withOwnColors: ConfigPlugin = (config) =>
  withAndroidStyles(config, (project) => {
    project.modResults = AndroidConfig.Styles.assignStylesValue(project.modResults, {
      add: true,
      parent: AndroidConfig.Styles.getAppThemeGroup(),
      name: 'android:forceDarkAllowed',
      value: 'false',
      targetApi: '29',
    });
    return project;
  });

export default withOwnColors;
