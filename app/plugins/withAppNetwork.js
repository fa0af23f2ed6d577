/**
 * Gives React Native's network requests a custom OkHttp client on Android. One step copies the
 * interceptor `SendOnce.kt` into the folder of its package, and the other edits the main
 * application to import it and to register a client factory. Both are needed, since the edited
 * application doesn't compile without the copied file.
 */
const { copyFileSync, mkdirSync } = require('node:fs');
const { join } = require('node:path');
const { withDangerousMod, withMainApplication } = require('expo/config-plugins');
const insertAfter = require('./insertAfter');

const imports = `import com.facebook.react.modules.network.OkHttpClientProvider
import com.wemblix.network.SendOnce
import java.util.concurrent.TimeUnit
import okhttp3.Dispatcher
`;

const factory = `    // Event streams stay open, and the default limit of five requests per host would leave too few for
    // others. There is no cache, since no response may outlive the session. Pings detect a connection
    // that was lost while the phone slept, which would otherwise be used for all new requests.
    OkHttpClientProvider.setOkHttpClientFactory {
      OkHttpClientProvider.createClientBuilder()
        .dispatcher(Dispatcher().apply { maxRequestsPerHost = 20 })
        .pingInterval(20, TimeUnit.SECONDS)
        .addNetworkInterceptor(SendOnce)
        .build()
    }
`;

module.exports = function withAppNetwork(config) {
  withDangerousMod(config, [
    'android',
    (mod) => {
      const { platformProjectRoot } = mod.modRequest;
      const folder = join(platformProjectRoot, 'app/src/main/java/com/wemblix/network');
      mkdirSync(folder, { recursive: true });
      // Unlike the edits below, the copy is repeated in each run, so changes to the Kotlin file
      // reach an existing project.
      copyFileSync(join(__dirname, 'SendOnce.kt'), join(folder, 'SendOnce.kt'));
      return mod;
    },
  ]);
  return withMainApplication(config, (mod) => {
    let { contents } = mod.modResults;
    // An application that already mentions the provider is left alone. A changed `factory` text
    // therefore only takes effect in a newly generated project.
    if (contents.includes('OkHttpClientProvider')) return mod;
    contents = insertAfter(contents, 'import com.facebook.react.ReactHost\n', imports);
    mod.modResults.contents = insertAfter(contents, '    super.onCreate()\n', factory);
    return mod;
  });
};
