const {
  AndroidConfig,
  withAndroidColors,
  withAndroidColorsNight,
  withAndroidStyles,
} = require('expo/config-plugins');

const { getAppThemeGroup, assignStylesValue } = AndroidConfig.Styles;
const { assignColorValue } = AndroidConfig.Colors;

/**
 * Gives what Android draws by itself, such as cursors, selected text and the buttons of alerts, the
 * colours of the app. Without them it is teal.
 */
module.exports = function withAppTheme(config, { light, dark }) {
  const inColors =
    ({ accent, selection }) =>
    (mod) => {
      assignColorValue(mod.modResults, { name: 'accent', value: accent });
      assignColorValue(mod.modResults, { name: 'selection', value: selection });
      return mod;
    };
  withAndroidColors(config, inColors(light));
  withAndroidColorsNight(config, inColors(dark));
  return withAndroidStyles(config, (mod) => {
    const theme = {
      '@color/accent': 'colorAccent',
      '@color/selection': 'android:textColorHighlight',
    };
    for (const [value, name] of Object.entries(theme))
      assignStylesValue(mod.modResults, { add: true, parent: getAppThemeGroup(), name, value });
    return mod;
  });
};
