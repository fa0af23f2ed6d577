/** @jest-environment node */
import { execFileSync } from 'node:child_process';
import { cpSync, mkdtempSync, readdirSync, readFileSync, rmSync, symlinkSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { transformSync } from '@babel/core';
import { darkTokens, lightTokens } from '@wemblix/client/appearance';

// Expo generates the Android project for each build. This test checks what the app relies on.
const root = join(__dirname, '../../..');
/**
 * A temporary copy, because `prebuild` writes the `android` folder into the project it runs in.
 */
const copy = mkdtempSync(join(tmpdir(), 'android-project-'));
const main = 'android/app/src/main';
const read = (path: string) => readFileSync(join(copy, 'app', path), 'utf8');

beforeAll(() => {
  // `app` lies next to this link, so Node finds the packages from `copy/app` as it does in the
  // repository.
  symlinkSync(join(root, 'node_modules'), join(copy, 'node_modules'));
  // Only these parts reach the copy. If the app's configuration starts to refer to another file,
  // add it here, or `prebuild` won't find it.
  for (const part of ['app.json', 'package.json', 'assets', 'plugins'])
    cpSync(join(root, 'app', part), join(copy, 'app', part), { recursive: true });
  // Runs without questions and without the network. A non-zero exit code throws, so all tests of
  // this file fail together. Generating takes longer than Jest's default limit, hence the 120
  // seconds.
  execFileSync('npx', ['expo', 'prebuild', '-p', 'android', '--no-install'], {
    cwd: join(copy, 'app'),
    env: { ...process.env, CI: '1', EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1' },
    stdio: 'pipe',
  });
}, 120_000);
// Removes the link to `node_modules` but not the folder it points to.
afterAll(() => rmSync(copy, { recursive: true }));

test('the manifest declares what the app supports, and what it can do without', () => {
  const manifest = read(`${main}/AndroidManifest.xml`);
  for (const part of [
    // While Android backs up an app, opening it would crash it.
    'android:allowBackup="false"',
    'android:screenOrientation="unspecified"',
    'android:windowSoftInputMode="adjustResize"',
    'android:fullBackupContent="@xml/secure_store_backup_rules"',
    'android:dataExtractionRules="@xml/secure_store_data_extraction_rules"',
    '<action android:name="android.speech.RecognitionService"/>',
    '<data android:scheme="wemblet"/>',
    ...['camera', 'camera.autofocus', 'microphone', 'touchscreen'].map(
      (feature) =>
        `<uses-feature android:name="android.hardware.${feature}" android:required="false"/>`,
    ),
  ])
    expect(manifest).toContain(part);
  // The lookahead rejects the attribute if `density` occurs anywhere before its closing quote.
  // Android then recreates the activity when the density changes, while it leaves the listed
  // changes to the running activity. The listed names must follow each other in exactly this
  // order.
  expect(manifest).toMatch(
    /android:configChanges="(?![^"]*density)[^"]*fontScale\|navigation\|fontWeightAdjustment\|colorMode\|touchscreen/,
  );
});

test('native elements have the colors of the app', () => {
  // The generated files must contain the tokens literally, so a color changed in only one of the
  // two places fails here, for the light or the dark theme.
  for (const [folder, tokens] of [
    ['values', lightTokens],
    ['values-night', darkTokens],
  ] as const) {
    const colors = read(`${main}/res/${folder}/colors.xml`);
    expect(colors).toContain(`"accent">${tokens.primary}<`);
    expect(colors).toContain(`"splashscreen_background">${tokens.background}<`);
  }
  const theme = read(`${main}/res/values/styles.xml`);
  expect(theme).toContain('"colorAccent">@color/accent<');
  // `[^]` also matches line breaks, so the item may stand any number of lines after the name of
  // the theme.
  for (const item of ['useBoundsForWidth', 'useLocalePreferredLineHeightForMinimum'])
    expect(theme).toMatch(RegExp(`"AppTheme"[^]*"android:${item}" tools:targetApi="35">false<`));
  expect(theme).toMatch(/"android:enforceNavigationBarContrast"[^>]*>false</);
});

test('the activity and the HTTP clients are those of the app', () => {
  const application = read(`${main}/java/com/wemblix/app/MainApplication.kt`);
  expect(application).toContain('addCustomFont(this, "ionicons"');
  // The order counts: the factory has to be set before React Native loads and creates its HTTP
  // clients.
  expect(application).toMatch(/setOkHttpClientFactory\(AppNetwork\)[\s\S]*loadReactNative\(/);
  expect(read(`${main}/java/com/wemblix/app/MainActivity.kt`)).toMatch(
    /class MainActivity : AppActivity\(\)[\s\S]*prepareIntent\(savedInstanceState\)[\s\S]*super.onCreate/,
  );
  // Compares file names only: each Kotlin file of `app/plugins` has to arrive in the package, and
  // nothing else may be there.
  expect(readdirSync(join(copy, 'app', main, 'java/com/wemblix/android')).sort()).toEqual(
    readdirSync(join(root, 'app/plugins')).filter((file) => file.endsWith('.kt')),
  );
});

test('letters of a hardware keyboard find the field for messages', () => {
  const keyboard = readFileSync(join(root, 'app/plugins/HardwareKeyboard.kt'), 'utf8');
  // Without a match `nativeID` is undefined, and the search for `nativeID="undefined"` below fails
  // as it should.
  const [, nativeID] = keyboard.match(/MESSAGE_FIELD = "(.*)"/) ?? [];
  const field = readFileSync(join(root, 'app/src/composer/mentionField.tsx'), 'utf8');
  expect(field).toContain(`nativeID="${nativeID}"`);
});

// `app/plugins` depends on these lines. If one is missing, check what has changed in the library.
test.each([
  [
    'expo-splash-screen',
    'src/main/java/expo/modules/splashscreen/SplashScreenManager.kt',
    'in Build.VERSION_CODES.S..Build.VERSION_CODES.TIRAMISU',
  ],
  [
    'expo-sharing',
    'src/main/java/expo/modules/sharing/SharingModule.kt',
    'private const val REQUEST_CODE = 8524',
  ],
  // The names of its options are in `SystemDecoders.kt`.
  ['expo-image', 'build.gradle', 'com.github.penfeizhou.android.animation:glide-plugin:3.0.5"'],
])('%s is the one that the Android code was written for', (library, file, line) => {
  expect(readFileSync(join(root, 'node_modules', library, 'android', file), 'utf8')).toContain(
    line,
  );
});

test('a release build has enough memory, no decoder for GIFs, and the current JavaScript code', () => {
  // With the `g` flag, `match` returns whole lines instead of groups. A setting that occurs twice
  // would therefore add an entry and fail the comparison, which also depends on the order in the
  // file.
  const given = read('android/gradle.properties').match(/^(org\.gradle\.jvmargs|expo\.gif).*/gm);
  expect(given).toEqual([
    'org.gradle.jvmargs=-Xmx4096m -XX:MaxMetaspaceSize=1024m',
    'expo.gif.enabled=false',
  ]);
  // Gradle skips a task whose outputs count as up to date, so a release could otherwise contain an
  // older bundle.
  expect(read('android/app/build.gradle')).toContain('"JsAndAssets")) task.outputs.upToDateWhen');
});

test("web pages can't use the camera, the microphone or downloads", () => {
  // Resolving `package.json` finds the package wherever it is installed; `..` then drops the file
  // name.
  const webView = join(require.resolve('react-native-webview/package.json'), '..');
  const sources = join(webView, 'android/src/main/java/com/reactnativecommunity/webview');
  // The pattern covers the whole body of the method: it fails if anything besides `deny()` is
  // added.
  expect(readFileSync(join(sources, 'RNCWebChromeClient.java'), 'utf8')).toMatch(
    /void onPermissionRequest\([^)]*\) \{\s*request\.deny\(\);\s*\}/,
  );
  expect(readFileSync(join(sources, 'RNCWebViewManagerImpl.kt'), 'utf8')).toMatch(
    /setDownloadListener\(null\)\s*return/,
  );
});

// Android throws if a worklet calls any other function of the app. In browsers, nothing does.
test('worklets call only worklets', () => {
  // Returns the first group of each match, not the whole match.
  const matches = (text: string, pattern: RegExp) =>
    [...text.matchAll(pattern)].map(([, match = '']) => match);
  const sources = ['app/src', 'client/src']
    .flatMap((folder) =>
      readdirSync(join(root, folder), { recursive: true }).map((file) => join(folder, `${file}`)),
    )
    .filter((file) => /\.tsx?$/.test(file) && !/\.(web|test)\./.test(file))
    .map((file) => ({ file, source: readFileSync(join(root, file), 'utf8') }))
    .filter(({ source }) => /'react-native-reanimated'|'worklet'/.test(source));
  // Takes the nearest declaration before the directive, since no other `const` or `function` may
  // lie between. In `const a = 1; function grow() { 'worklet'` it finds `grow`. Names are
  // collected over all files, because a worklet may call one that it imports.
  const worklets = sources.flatMap(({ source }) =>
    matches(source, /(?:const|function) (\w+)(?:(?!const |function )[\s\S])*?'worklet'/g),
  );
  const otherCalls = sources.flatMap(({ file, source }) => {
    const code = transformForAndroid(join(root, file), source);
    // Imported names count as worklets too. Splitting at commas and ` as ` turns `withTiming as w`
    // into both names, as the compiled code uses the second.
    const libraries = matches(code, /import\{([^}]*)\}from'react-native-(?:reanimated|worklets)'/g);
    const allowed = [...worklets, ...libraries.join().split(/,| as /)];
    // The compiled code holds each worklet as a string, which takes what it captures from
    // `this.__closure`. A captured name is reported only if it is called directly: `height` that
    // is merely read passes, and so does `item.close(` for a captured `close`.
    return matches(code, /_init_data=\{code:"((?:[^"\\]|\\.)*)"/g).flatMap((worklet) =>
      matches(worklet, /const\{([^}]+)\}=this\.__closure/g)
        .flatMap((names) => names.split(','))
        .filter((name) => !allowed.includes(name) && RegExp(`(?<![.\\w])${name}\\(`).test(worklet))
        .map((name) => `${basename(file)}: ${name}`),
    );
  });
  // Passed on to the JavaScript thread.
  expect(otherCalls).toEqual(['plainSheet.tsx: onClose']);
});

/**
 * Compiles a file with the app's own Babel configuration, which the test above needs because
 * captured names are visible only in the output.
 */
function transformForAndroid(filename: string, source: string): string {
  // Presets adapt to the caller. `supportsStaticESM` keeps `import` statements, which the search
  // for library names relies on.
  const metro = { name: 'metro', bundler: 'metro', platform: 'android', supportsStaticESM: true };
  const cwd = join(root, 'app');
  const options = { filename, cwd, envName: 'production', caller: metro };
  return transformSync(source, options)?.code ?? '';
}
