const { AndroidConfig, withAndroidManifest, withMainActivity } = require('expo/config-plugins');
const insertAfter = require('./insertAfter');

/** Changes of the system that the app takes while it runs. Any other one starts it anew. */
const TAKEN_WHILE_RUNNING = ['fontScale', 'density'];

const START = '    super.onCreate(null)';

const onStart = `    // Android hands over the intent of an earlier start once more: what was shared then would be
    // shared again.
    if (savedInstanceState != null ||
      (intent.flags and Intent.FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY) != 0) {
      intent = Intent(Intent.ACTION_MAIN)
    }
    nameSharedFile(intent)
`;

const methods = (scheme) => `
  override fun onNewIntent(intent: Intent) {
    nameSharedFile(intent)
    super.onNewIntent(intent)
    // An app that is only starting hears of no intent, but asks for the link that opened it.
    val isShare = intent.action == Intent.ACTION_SEND || intent.action == Intent.ACTION_SEND_MULTIPLE
    setIntent(if (isShare) Intent(Intent.ACTION_VIEW, Uri.parse("${scheme}://expo-sharing")) else intent)
  }

  /** A shared text file calls itself a text, and would be taken for an empty one. */
  private fun nameSharedFile(share: Intent) {
    val isFile = share.hasExtra(Intent.EXTRA_STREAM) && !share.hasExtra(Intent.EXTRA_TEXT)
    if (isFile && share.type == "text/plain") share.type = "application/octet-stream"
  }
`;

/** What the app needs of the activity that it runs in. */
module.exports = function withAppActivity(config) {
  withAndroidManifest(config, (mod) => {
    const { $: activity } = AndroidConfig.Manifest.getMainActivityOrThrow(mod.modResults);
    const changes = activity['android:configChanges'].split('|');
    activity['android:configChanges'] = [...new Set([...changes, ...TAKEN_WHILE_RUNNING])].join(
      '|',
    );
    return mod;
  });
  return withMainActivity(config, (mod) => {
    let { contents } = mod.modResults;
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
    contents = insertAfter(contents, `${START}\n  }\n`, methods(config.scheme));
    mod.modResults.contents = contents;
    return mod;
  });
};
