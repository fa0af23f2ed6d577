package com.wemblix.android

import com.facebook.react.modules.network.CookieJarContainer
import com.facebook.react.modules.network.OkHttpClientFactory
import com.facebook.react.modules.network.OkHttpClientProvider
import java.net.Inet6Address
import java.net.InetAddress
import java.net.InetSocketAddress
import java.util.concurrent.ConcurrentHashMap
import java.util.concurrent.TimeUnit
import okhttp3.ConnectionPool
import okhttp3.Cookie
import okhttp3.CookieJar
import okhttp3.Dispatcher
import okhttp3.Dns
import okhttp3.HttpUrl
import okhttp3.Interceptor
import okhttp3.OkHttpClient
import okhttp3.Response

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
      .addNetworkInterceptor(MixedAddresses)
      .addNetworkInterceptor(SendOnce)
      .build()

  /** Call this on a background thread, since closing a connection uses the network. */
  fun closeIdleConnections() = connections.evictAll()
}

/**
 * OkHttp tries one address after the other, and doesn't remember which ones can't be reached. The one
 * that responded last is therefore the first. In some networks, all IPv6 addresses lead nowhere, so
 * the first two are of different kinds.
 */
private object MixedAddresses : Dns, Interceptor {
  /** By host name. */
  private val lastAddresses = ConcurrentHashMap<String, InetSocketAddress>()

  override fun lookup(hostname: String): List<InetAddress> {
    val last = lastAddresses[hostname]?.address
    val (first, second) =
      Dns.SYSTEM.lookup(hostname)
        .sortedBy { it != last }
        .partition { (it is Inet6Address) == (last is Inet6Address) }
    return first.take(1) + second.take(1) + first.drop(1) + second.drop(1)
  }

  override fun intercept(chain: Interceptor.Chain): Response {
    val response = chain.proceed(chain.request())
    val route = chain.connection()!!.route()
    lastAddresses[route.address.url.host] = route.socketAddress
    return response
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
