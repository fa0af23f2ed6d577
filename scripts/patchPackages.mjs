// Runs after each npm install: patches packages where the app has no other option. A patch that no
// longer applies makes the installation fail.
import { copyFileSync, existsSync, readFileSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';

const app = createRequire(new URL('../app/package.json', import.meta.url));

const WEB_VIEW = 'android/src/main/java/com/reactnativecommunity/webview';
const patches = [
  {
    // Grants every page the permissions of the app for camera and microphone.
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
    // Saves whatever a page sends to the user's downloads, without a confirmation.
    package: 'react-native-webview',
    file: `${WEB_VIEW}/RNCWebViewManagerImpl.kt`,
    from: `        return RNCWebViewWrapper(context, webView)
`,
    to: `        webView.setDownloadListener(null)
        return RNCWebViewWrapper(context, webView)
`,
  },
  {
    // Clips the content of header buttons: their ripples and hit slops.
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
    // Runs on two threads at once while the app starts, and now and then crashes it (issue 4151).
    package: 'react-native-screens',
    file: 'android/src/main/java/com/swmansion/rnscreens/ScreensModule.kt',
    from: `    private fun setupFabric() {
        val fabricUIManager =
            UIManagerHelper.getUIManager(reactContext, UIManagerType.FABRIC) as FabricUIManager
`,
    to: `    @Synchronized
    private fun setupFabric() {
        val fabricUIManager =
            UIManagerHelper.getUIManager(reactContext, UIManagerType.FABRIC) as? FabricUIManager ?: return
`,
  },
  {
    // Updates the header of a screen that is no longer in a stack, which crashes the app (issue
    // 4429). Version 4.30 contains this fix.
    package: 'react-native-screens',
    file: 'android/src/main/java/com/swmansion/rnscreens/ScreenStackHeaderConfig.kt',
    from: `stack == null || stack.topScreen == parent`,
    to: `stack != null && stack.topScreen == parent`,
  },
  {
    // Swallows fatal errors, after which the app stays blank instead of closing (expo issue 41543).
    package: 'expo-updates',
    file: 'android/src/main/java/expo/modules/updates/DisabledUpdatesController.kt',
    from: `onReactInstanceException(exception: java.lang.Exception) {}`,
    to: `onReactInstanceException(exception: java.lang.Exception) {
    throw exception
  }`,
  },
  {
    package: 'expo-updates',
    file: 'android/src/main/java/expo/modules/updates/errorrecovery/ErrorRecovery.kt',
    from: `      handleException(exception)
    }
`,
    to: `      handleException(exception)
    } else {
      throw exception
    }
`,
  },
  {
    // Drops a share or a pressed notification that restarts the app (expo issue 49254).
    package: 'expo',
    file: 'android/src/main/java/expo/modules/ReactActivityDelegateWrapper.kt',
    from: `  override fun onNewIntent(intent: Intent?): Boolean {
    if (!loadAppReady.isCompleted) {
`,
    to: `  override fun onNewIntent(intent: Intent?): Boolean {
    if (!loadAppReady.isCompleted) {
      reactActivityLifecycleListeners.forEach { it.onNewIntent(intent) }
`,
  },
  {
    // Returns the received part of an interrupted response as if it were complete.
    package: 'expo',
    file: 'android/src/main/java/expo/modules/fetch/NativeResponse.kt',
    from: `  fun startStreaming(): ByteArray? {
`,
    to: `  fun startStreaming(): ByteArray? {
    error?.let { throw it }
`,
  },
  {
    // Shuts down speech synthesis with the activity, although the app can outlive it. This package
    // is built from source so that the patch takes effect: see the app's package.json.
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
    // Moves all sound to the loudspeaker, even with headphones connected (expo issue 42824). Built
    // from source, too.
    package: 'expo-audio',
    file: 'android/src/main/java/expo/modules/audio/AudioModule.kt',
    from: `      updatePlaySoundThroughEarpiece(mode.shouldRouteThroughEarpiece ?: false)
`,
    to: '',
  },
  {
    // Never resolves if Android destroys the activity while the picker is open, and rejects all
    // later calls. Built from source, too.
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
    // Detects screenshots from the start, which makes Android show a notice for each one. Built
    // from source, too.
    package: 'expo-screen-capture',
    file: 'android/src/main/java/expo/modules/screencapture/ScreenCaptureModule.kt',
    from: `  private var isRegistered = false
`,
    to: `  private var isRegistered = true
`,
  },
  {
    // Has no option to mark copied text as sensitive, so Android shows it and keyboards store it.
    // Built from source, too.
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
    // Computes the keyboard's overlap from the screen, which is wrong in split screens.
    package: 'react-native-keyboard-controller',
    file: 'android/src/main/java/com/reactnativekeyboardcontroller/extensions/View.kt',
    from: `getLocationOnScreen(point)`,
    to: `getLocationInWindow(point)`,
  },
  {
    // Autofill puts the state and the city into the two lines of an address.
    package: 'react-native',
    file: 'Libraries/Components/TextInput/TextInput.js',
    from: `  'address-line1': 'postal-address-region',
  'address-line2': 'postal-address-locality',
`,
    to: `  'address-line1': 'street-address',
  'address-line2': 'postal-address-extended',
  'cc-name': 'name',
`,
  },
  {
    // Moves an open screen to the top, which loses its header on Android (react-native-screens issues
    // 2575 and 2578). A screen without a stack of its own is opened anew instead.
    package: 'expo-router',
    file: 'build/layouts/StackClient.js',
    from: 'const key = routes.length === state.routes.length && !isPreloadedRoute',
    to: 'const key = (routes.length === state.routes.length || (route !== state.routes[state.index] && !route.state)) && !isPreloadedRoute',
  },
  {
    // The header buttons that open and close the search have no accessible name in browsers.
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
    // Browsers support `aria-valuetext` only for sliders, and no hints. Both become the
    // description, which screen readers read after the name. React reports unknown attributes of
    // elements, even if they are undefined.
    package: 'react-native-web',
    file: 'dist/modules/createDOMProps/index.js',
    from: `  if (_ariaValueText != null) {
    domProps['aria-valuetext'] = _ariaValueText;
  }
`,
    to: `  if (_ariaValueText || domProps.accessibilityHint) {
    domProps['aria-description'] = [_ariaValueText, domProps.accessibilityHint].filter(Boolean).join(', ');
  }
  delete domProps.accessibilityHint;
`,
  },
  {
    // Browsers also scroll to the caret while the user types, which must not take the focus from the field.
    package: 'react-native-web',
    file: 'dist/exports/ScrollView/index.js',
    from: `if (this.props.keyboardDismissMode === 'on-drag')`,
    to: `if (this.isTouching && this.props.keyboardDismissMode === 'on-drag')`,
  },
  {
    // A disabled button loses the focus in browsers, even if it is only busy or waits for an alert.
    // `aria-disabled` keeps the focus, and presses are ignored anyway.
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

function folderOf(name) {
  try {
    return dirname(app.resolve(`${name}/package.json`));
  } catch {
    return undefined;
  }
}

const patched = new Map();
for (const { package: name, file, from, to } of patches) {
  const folder = folderOf(name);
  // Only another workspace was installed.
  if (!folder) continue;
  const path = join(folder, file);
  // Patches are applied to a copy of the original, so that they can change between installations.
  const original = `${path}.original`;
  if (!existsSync(original)) copyFileSync(path, original);
  const source = patched.get(path) ?? readFileSync(original, 'utf8');
  if (source.split(from).length !== 2) {
    console.error(`${name} has changed: update its patch in scripts/patchPackages.mjs`);
    process.exit(1);
  }
  patched.set(
    path,
    source.replace(from, () => to),
  );
}
for (const [path, source] of patched)
  if (readFileSync(path, 'utf8') !== source) writeFileSync(path, source);
