/**
 * Adapts the Android project's manifest and main activity so that the app can receive shares. The
 * manifest step widens the list of configuration changes that don't restart the activity. The
 * other step inserts Kotlin at three anchors in the activity: imports, statements at the top of
 * `onCreate`, and two methods after it. Since `insertAfter` throws when an anchor is absent, a
 * changed template stops the build setup instead of losing the code.
 */
const { AndroidConfig, withAndroidManifest, withMainActivity } = require('expo/config-plugins');
const insertAfter = require('./insertAfter');

/** Configuration changes that the activity handles without a restart. */
const HANDLED_CHANGES = ['fontScale', 'density', 'navigation', 'fontWeightAdjustment'];

const START = '    super.onCreate(null)';

const onStart = `    // A restarted activity gets its old intent again, which would repeat a share.
    if (savedInstanceState != null ||
      (intent.flags and Intent.FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY) != 0) {
      intent = Intent(Intent.ACTION_MAIN)
    }
    nameSharedFile(intent)
`;

/**
 * Takes the scheme because a share is replaced by a link to the app's own `expo-sharing` path once
 * `super.onNewIntent` has passed on the real intent.
 */
const methods = (scheme) => `
  override fun onNewIntent(intent: Intent) {
    nameSharedFile(intent)
    super.onNewIntent(intent)
    // While the app is starting, only the libraries get this intent: the app reads the initial link.
    val isShare = intent.action == Intent.ACTION_SEND || intent.action == Intent.ACTION_SEND_MULTIPLE
    setIntent(if (isShare) Intent(Intent.ACTION_VIEW, Uri.parse("${scheme}://expo-sharing")) else intent)
  }

  /** Shared text files have a text type, but no text: the app would read an empty one. */
  private fun nameSharedFile(share: Intent) {
    val isFile = share.hasExtra(Intent.EXTRA_STREAM) && !share.hasExtra(Intent.EXTRA_TEXT)
    if (isFile && share.type == "text/plain") share.type = "application/octet-stream"
  }
`;

module.exports = function withAppActivity(config) {
  withAndroidManifest(config, (mod) => {
    const { $: activity } = AndroidConfig.Manifest.getMainActivityOrThrow(mod.modResults);
    const changes = activity['android:configChanges'].split('|');
    // The set drops duplicates: `keyboard|navigation` becomes
    // `keyboard|navigation|fontScale|density|fontWeightAdjustment`.
    activity['android:configChanges'] = [...new Set([...changes, ...HANDLED_CHANGES])].join('|');
    return mod;
  });
  return withMainActivity(config, (mod) => {
    let { contents } = mod.modResults;
    // Both inserted Kotlin blocks contain this name, so a second run over the same project adds
    // nothing twice.
    if (contents.includes('nameSharedFile')) return mod;
    contents = insertAfter(
      contents,
      'import android.os.Build\n',
      'import android.content.Intent\nimport android.net.Uri\n',
    );
    contents = insertAfter(
      contents,
      'override fun onCreate(savedInstanceState: Bundle?) {\n',
      onStart,
    );
    // The anchor includes the closing brace, so `super.onCreate(null)` must stay the last
    // statement of `onCreate`. The methods then land in the class body.
    contents = insertAfter(contents, `${START}\n  }\n`, methods(config.scheme));
    mod.modResults.contents = contents;
    return mod;
  });
};
