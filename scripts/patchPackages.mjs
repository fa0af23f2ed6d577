// After each npm install: mends packages where the app has no other way in. A patch that fits no more
// stops the installation, so that nobody builds without it.
import { readFileSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';

const app = createRequire(new URL('../app/package.json', import.meta.url));

const WEB_VIEW = 'android/src/main/java/com/reactnativecommunity/webview';
const patches = [
  {
    // It grants every page the camera and the microphone that the user has granted the app.
    package: 'react-native-webview',
    file: `${WEB_VIEW}/RNCWebChromeClient.java`,
    from: `    public void onPermissionRequest(final PermissionRequest request) {
`,
    to: `    public void onPermissionRequest(final PermissionRequest request) {
        request.deny();
    }

    private void askForPermissions(final PermissionRequest request) {
`,
  },
  {
    // It stores whatever a page sends among the user's downloads, unasked.
    package: 'react-native-webview',
    file: `${WEB_VIEW}/RNCWebViewManagerImpl.kt`,
    from: `        return RNCWebViewWrapper(context, webView)
`,
    to: `        webView.setDownloadListener(null)
        return RNCWebViewWrapper(context, webView)
`,
  },
  {
    // It cuts off what stands out of the buttons in a header: their ripples, and the room around them
    // that takes presses too.
    package: 'react-native-screens',
    file: 'android/src/main/java/com/swmansion/rnscreens/ScreenStackHeaderSubview.kt',
    from: `    private var reactWidth = 0
`,
    to: `    init {
        clipChildren = false
    }

    private var reactWidth = 0
`,
  },
  {
    // It hands on what has arrived of a reply that broke off as if it were all.
    package: 'expo',
    file: 'android/src/main/java/expo/modules/fetch/NativeResponse.kt',
    from: `  fun startStreaming(): ByteArray? {
`,
    to: `  fun startStreaming(): ByteArray? {
    error?.let { throw it }
`,
  },
  {
    // It ends the device's voice for good with the activity, which the app can outlive. The package is
    // built from its source for this: see the app's package.json.
    package: 'expo-speech',
    file: 'android/src/main/java/expo/modules/speech/SpeechModule.kt',
    from: `    OnActivityDestroys {
      textToSpeech.shutdown()
`,
    to: `    OnDestroy {
      textToSpeech.shutdown()
`,
  },
  {
    // It waits for good for what was picked when Android ends the activity behind it, and refuses to
    // pick anything else meanwhile. Built from its source too.
    package: 'expo-image-picker',
    file: 'android/src/main/java/expo/modules/imagepicker/ImagePickerModule.kt',
    from: `    RegisterActivityContracts {
`,
    to: `    OnActivityDestroys {
      isPickerOpen = false
    }

    RegisterActivityContracts {
`,
  },
  {
    // It watches for screenshots from the start, and Android tells the user so at each one. Built from
    // its source too.
    package: 'expo-screen-capture',
    file: 'android/src/main/java/expo/modules/screencapture/ScreenCaptureModule.kt',
    from: `  private var isRegistered = false
`,
    to: `  private var isRegistered = true
`,
  },
  {
    // Android shows what was copied, and keyboards remember it, unless it is marked as a secret. The
    // package has no word for that. Built from its source too.
    package: 'expo-clipboard',
    file: 'android/src/main/java/expo/modules/clipboard/ClipboardOptions.kt',
    from: `internal class SetStringOptions : Record {
`,
    to: `internal class SetStringOptions : Record {
  @Field
  var isSensitive: Boolean = false

`,
  },
  {
    package: 'expo-clipboard',
    file: 'android/src/main/java/expo/modules/clipboard/ClipboardModule.kt',
    from: `      clipboardManager.setPrimaryClip(clip)
      return@AsyncFunction true
    }

    AsyncFunction<Boolean>("hasStringAsync") {
`,
    to: `      if (options.isSensitive) {
        clip.description.extras = android.os.PersistableBundle().apply {
          putBoolean("android.content.extra.IS_SENSITIVE", true)
        }
      }
      clipboardManager.setPrimaryClip(clip)
      return@AsyncFunction true
    }

    AsyncFunction<Boolean>("hasStringAsync") {
`,
  },
  {
    // In a browser's header, nothing says what the buttons are that begin a search and end it.
    package: 'expo-router',
    file: 'build/react-navigation/elements/Header/Header.js',
    from: 'headerSearchBarOptions ? ((0, jsx_runtime_1.jsx)(HeaderButton_1.HeaderButton, { ',
    to: 'headerSearchBarOptions ? ((0, jsx_runtime_1.jsx)(HeaderButton_1.HeaderButton, { accessibilityLabel: headerSearchBarOptions.placeholder, ',
  },
  {
    package: 'expo-router',
    file: 'build/react-navigation/elements/Header/HeaderSearchBar.js',
    from: '(HeaderButton_1.HeaderButton, { onPress',
    to: '(HeaderButton_1.HeaderButton, { accessibilityLabel: cancelButtonText, onPress',
  },
  {
    // Browsers know a value text for sliders only, and no hints. Both become the description, which screen
    // readers read after the name.
    package: 'react-native-web',
    file: 'dist/modules/createDOMProps/index.js',
    from: `  if (_ariaValueText != null) {
    domProps['aria-valuetext'] = _ariaValueText;
  }
`,
    to: `  if (_ariaValueText || domProps.accessibilityHint) {
    domProps['aria-description'] = [_ariaValueText, domProps.accessibilityHint].filter(Boolean).join(', ');
    domProps.accessibilityHint = undefined;
  }
`,
  },
  {
    // Browsers take the focus from a button that is disabled, if only while it is busy or an alert asks
    // about it. `aria-disabled` does not, and presses are ignored anyway.
    package: 'react-native-web',
    file: 'dist/modules/createDOMProps/index.js',
    from: `if (elementType === 'button' || elementType === 'form' ||`,
    to: `if (elementType === 'form' ||`,
  },
  {
    package: 'react-native-web',
    file: 'dist/modules/forwardedProps/index.js',
    from: `  accessibilityInvalid: true,
`,
    to: `  accessibilityHint: true,
  accessibilityInvalid: true,
`,
  },
];

for (const { package: name, file, from, to } of patches) {
  const path = join(dirname(app.resolve(`${name}/package.json`)), file);
  const source = readFileSync(path, 'utf8');
  if (source.includes(to)) continue;
  if (!source.includes(from)) {
    console.error(`${name} has changed: mend its patch in scripts/patchPackages.mjs`);
    process.exit(1);
  }
  writeFileSync(
    path,
    source.replace(from, () => to),
  );
}
