package com.wemblix.android

import com.facebook.react.modules.network.CookieJarContainer
import com.facebook.react.modules.network.OkHttpClientFactory
import com.facebook.react.modules.network.OkHttpClientProvider
import java.net.Inet4Address
import java.net.InetAddress
import java.util.concurrent.TimeUnit
import okhttp3.ConnectionPool
import okhttp3.Cookie
import okhttp3.CookieJar
import okhttp3.Dispatcher
import okhttp3.Dns
import okhttp3.HttpUrl
import okhttp3.OkHttpClient

/** Creates the HTTP clients of React Native and its libraries. */
object AppNetwork : OkHttpClientFactory {
  // Mobile networks drop idle connections without notice, so they are closed after 30 seconds.
  private val connections = ConnectionPool(5, 30, TimeUnit.SECONDS)

  // There is no cache, since no response may outlive the session.
  override fun createNewNetworkModuleClient(): OkHttpClient =
    OkHttpClientProvider.createClientBuilder()
      // Event streams stay open. The default limit of five would leave too few for other requests.
      .dispatcher(Dispatcher().apply { maxRequestsPerHost = 20 })
      // The app cancels most requests after eight seconds: this leaves time for a second address.
      .connectTimeout(4, TimeUnit.SECONDS)
      .dns(MixedAddresses)
      .connectionPool(connections)
      // Detects a connection that was lost, which would otherwise be used for all new requests.
      .pingInterval(20, TimeUnit.SECONDS)
      .cookieJar(NoCookies)
      .addInterceptor(SeparateTransfers)
      .eventListenerFactory(SeparateTransfers)
      .addNetworkInterceptor(SendOnce)
      .build()

  /** Call this on a background thread, since closing a connection uses the network. */
  fun closeIdleConnections() = connections.evictAll()
}

/**
 * OkHttp tries one address after the other. In some networks, all IPv6 addresses lead nowhere, so
 * the first two are of different kinds.
 */
private object MixedAddresses : Dns {
  override fun lookup(hostname: String): List<InetAddress> {
    val (ipv4, ipv6) = Dns.SYSTEM.lookup(hostname).partition { it is Inet4Address }
    return ipv4.take(1) + ipv6.take(1) + ipv4.drop(1) + ipv6.drop(1)
  }
}

/**
 * The app has no cookies. React Native would load the WebView library to look for them, and Android
 * ends every app that has loaded this library when it is updated.
 */
private object NoCookies : CookieJarContainer {
  override fun setCookieJar(cookieJar: CookieJar) = Unit

  override fun removeCookieJar() = Unit

  override fun loadForRequest(url: HttpUrl): List<Cookie> = emptyList()

  override fun saveFromResponse(url: HttpUrl, cookies: List<Cookie>) = Unit
}
