const { copyFileSync, mkdirSync } = require('node:fs');
const { join } = require('node:path');
const { withDangerousMod, withMainApplication } = require('expo/config-plugins');
const insertAfter = require('./insertAfter');

const imports = `import com.facebook.react.modules.network.OkHttpClientProvider
import com.wemblix.network.SendOnce
import java.util.concurrent.TimeUnit
import okhttp3.Dispatcher
`;

const factory = `    // Event streams stay open. A host gets five requests at a time otherwise, and they would leave too
    // few for the rest. There is no cache: what was read with a sign-in must end with it. Pings find the
    // connection that died while the phone slept: it would go on to take every new request.
    OkHttpClientProvider.setOkHttpClientFactory {
      OkHttpClientProvider.createClientBuilder()
        .dispatcher(Dispatcher().apply { maxRequestsPerHost = 20 })
        .pingInterval(20, TimeUnit.SECONDS)
        .addNetworkInterceptor(SendOnce)
        .build()
    }
`;

/** How the app speaks with its server. */
module.exports = function withAppNetwork(config) {
  withDangerousMod(config, [
    'android',
    (mod) => {
      const { platformProjectRoot } = mod.modRequest;
      const folder = join(platformProjectRoot, 'app/src/main/java/com/wemblix/network');
      mkdirSync(folder, { recursive: true });
      copyFileSync(join(__dirname, 'SendOnce.kt'), join(folder, 'SendOnce.kt'));
      return mod;
    },
  ]);
  return withMainApplication(config, (mod) => {
    let { contents } = mod.modResults;
    if (contents.includes('OkHttpClientProvider')) return mod;
    contents = insertAfter(contents, 'import com.facebook.react.ReactHost\n', imports);
    mod.modResults.contents = insertAfter(contents, '    super.onCreate()\n', factory);
    return mod;
  });
};
