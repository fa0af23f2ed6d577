package com.wemblix.android

import com.facebook.react.modules.network.OkHttpClientFactory
import com.facebook.react.modules.network.OkHttpClientProvider
import java.util.concurrent.TimeUnit
import okhttp3.Dispatcher
import okhttp3.OkHttpClient

/** Creates the HTTP clients of React Native and its libraries. */
object AppNetwork : OkHttpClientFactory {
  // There is no cache, since no response may outlive the session.
  override fun createNewNetworkModuleClient(): OkHttpClient =
    OkHttpClientProvider.createClientBuilder()
      // Event streams stay open. The default limit of five would leave too few for other requests.
      .dispatcher(Dispatcher().apply { maxRequestsPerHost = 20 })
      // Detects a connection that was lost, which would otherwise be used for all new requests.
      .pingInterval(20, TimeUnit.SECONDS)
      .addNetworkInterceptor(SendOnce)
      .build()
}
