const {
  AndroidConfig,
  withAndroidColors,
  withAndroidColorsNight,
  withAndroidStyles,
} = require('expo/config-plugins');

const { getAppThemeGroup, assignStylesValue } = AndroidConfig.Styles;
const { assignColorValue } = AndroidConfig.Colors;

/**
 * Sets the colors of native elements such as cursors, text selection and alert buttons, which are
 * teal by default, and how texts break lines.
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
    const items = [
      { name: 'colorAccent', value: '@color/accent' },
      { name: 'android:textColorHighlight', value: '@color/selection' },
      // React Native measures texts by their advances. Android would break lines by the ink of the
      // letters, and cut off the last word.
      { name: 'android:useBoundsForWidth', value: 'false', targetApi: '35' },
      // On phones in Japanese, Chinese or Korean, the lines of fields would be higher than React
      // Native measures them, and the first one would be cut off.
      { name: 'android:useLocalePreferredLineHeightForMinimum', value: 'false', targetApi: '35' },
    ];
    for (const item of items)
      assignStylesValue(mod.modResults, { add: true, parent: getAppThemeGroup(), ...item });
    return mod;
  });
};
