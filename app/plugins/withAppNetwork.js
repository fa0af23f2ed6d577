const { withMainApplication } = require('expo/config-plugins');
const insertAfter = require('./insertAfter');

const factory = `    // Event streams stay open. A host gets five requests at a time otherwise, and they would leave too
    // few for the rest. There is no cache: what was read with a sign-in must end with it. Pings find the
    // connection that died while the phone slept: it would go on to take every new request.
    OkHttpClientProvider.setOkHttpClientFactory {
      OkHttpClientProvider.createClientBuilder()
        .dispatcher(Dispatcher().apply { maxRequestsPerHost = 20 })
        .pingInterval(20, TimeUnit.SECONDS)
        .build()
    }
`;

/** How the app speaks with its server. */
module.exports = function withAppNetwork(config) {
  return withMainApplication(config, (mod) => {
    let { contents } = mod.modResults;
    if (contents.includes('OkHttpClientProvider')) return mod;
    contents = insertAfter(
      contents,
      'import com.facebook.react.ReactHost\n',
      'import com.facebook.react.modules.network.OkHttpClientProvider\nimport java.util.concurrent.TimeUnit\nimport okhttp3.Dispatcher\n',
    );
    mod.modResults.contents = insertAfter(contents, '    super.onCreate()\n', factory);
    return mod;
  });
};
