const {
  AndroidConfig,
  withAndroidColors,
  withAndroidColorsNight,
  withAndroidStyles,
} = require('expo/config-plugins');

const { getAppThemeGroup, assignStylesValue } = AndroidConfig.Styles;
const { assignColorValue } = AndroidConfig.Colors;

/**
 * Sets the colors of native elements such as cursors, text selection and alert buttons. The default
 * is teal.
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
