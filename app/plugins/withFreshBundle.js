/**
 * Appends a rule to the app's Gradle script that keeps the bundling tasks from ever counting as up
 * to date, unless the script already has it.
 */
const { withAppBuildGradle } = require('expo/config-plugins');

const TASKS = `
// Gradle only watches this folder, but the JavaScript bundle also contains other workspaces.
tasks.configureEach { task ->
    if (task.name.endsWith("JsAndAssets")) task.outputs.upToDateWhen { false }
}
`;

/** Bundles the JavaScript code in each build. */
module.exports = function withFreshBundle(config) {
  return withAppBuildGradle(config, (mod) => {
    if (!mod.modResults.contents.includes(TASKS)) mod.modResults.contents += TASKS;
    return mod;
  });
};
