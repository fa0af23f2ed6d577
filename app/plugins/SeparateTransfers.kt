package com.wemblix.android

import java.net.InetAddress
import java.net.Socket
import java.util.Collections
import java.util.WeakHashMap
import java.util.concurrent.TimeUnit
import javax.net.SocketFactory
import okhttp3.Call
import okhttp3.ConnectionPool
import okhttp3.EventListener
import okhttp3.Interceptor
import okhttp3.OkHttpClient
import okhttp3.Protocol
import okhttp3.Response
import okhttp3.internal.connection.RealCall

/** Whether the last response, apart from small ones, arrived at less than 64 KB per second. */
@Volatile private var isSlowNetwork = false

/**
 * All requests to a server share one HTTP/2 connection, and wait while a large request or response
 * is transferred. So do the replies to pings, without which OkHttp closes the connection. This
 * interceptor sends large requests and downloads files over HTTP/1.1, where each has its own
 * connection.
 */
object SeparateTransfers : Interceptor, EventListener.Factory {
  private const val MAX_SHARED_BYTES = 64 * 1024

  /** The transfer of a call. It is canceled with the call, even after it has a response. */
  private val transfers = Collections.synchronizedMap(WeakHashMap<Call, Call>())

  override fun intercept(chain: Interceptor.Chain): Response {
    val request = chain.request()
    val isUpload = (request.body?.contentLength() ?: 0) > MAX_SHARED_BYTES
    // Matches `artifacts/get` and `artifacts/getById`.
    val isDownload = "/rpc/artifacts/get" in request.url.encodedPath
    if (!isUpload && !isDownload) return chain.proceed(request)

    val call = chain.call()
    val transfer = transferClient((call as RealCall).client, isDownload).newCall(request)
    transfers[call] = transfer
    // The call may have been canceled before its transfer was known.
    if (call.isCanceled()) transfer.cancel()
    return transfer.execute()
  }

  override fun create(call: Call): EventListener = Listener()

  private class Listener : EventListener() {
    private var start = 0L

    override fun canceled(call: Call) {
      transfers[call]?.cancel()
    }

    override fun responseHeadersEnd(call: Call, response: Response) {
      start = System.nanoTime()
    }

    override fun responseBodyEnd(call: Call, byteCount: Long) {
      val isEventStream = call.request().header("accept") == "text/event-stream"
      // Up to 16 KB arrive together with the headers, even on a slow network.
      if (isEventStream || byteCount < 32 * 1024) return
      val seconds = (System.nanoTime() - start) / 1e9
      isSlowNetwork = byteCount / seconds < 64 * 1024
    }
  }

  /** Keeps the settings of the call, such as whether it follows redirects. */
  private fun transferClient(client: OkHttpClient, isDownload: Boolean): OkHttpClient =
    client
      .newBuilder()
      .apply {
        interceptors().remove(this@SeparateTransfers)
        // Lets OkHttp repeat a download if the server has just closed its idle connection.
        if (isDownload) networkInterceptors().remove(SendOnce)
        // An idle connection may have a larger receive buffer.
        if (isSlowNetwork) connectionPool(ConnectionPool(0, 1, TimeUnit.SECONDS))
      }
      .protocols(listOf(Protocol.HTTP_1_1))
      .socketFactory(SmallBuffers)
      // On a slow network, the first packet of the server waits behind another transfer.
      .connectTimeout(10, TimeUnit.SECONDS)
      // HTTP/1.1 has no pings to detect a lost connection. The first timeout applies to each 64 KB
      // of the request, the second to the response.
      .writeTimeout(1, TimeUnit.MINUTES)
      .readTimeout(2, TimeUnit.MINUTES)
      .build()
}

/** Android would buffer megabytes, which delay all other connections. */
private object SmallBuffers : SocketFactory() {
  override fun createSocket() =
    Socket().apply {
      // A smaller buffer than this one would slow down uploads to distant servers.
      sendBufferSize = 128 * 1024
      // On a slow network, a larger one delays the replies to pings until the shared connection is
      // closed. Elsewhere, this one would slow down downloads.
      if (isSlowNetwork) receiveBufferSize = 48 * 1024
      // Otherwise, the request waits until the server has confirmed the end of the TLS handshake.
      tcpNoDelay = true
    }

  // OkHttp only creates unconnected sockets.
  override fun createSocket(host: String, port: Int) = throw UnsupportedOperationException()

  override fun createSocket(host: InetAddress, port: Int) = throw UnsupportedOperationException()

  override fun createSocket(host: String, port: Int, localHost: InetAddress, localPort: Int) =
    throw UnsupportedOperationException()

  override fun createSocket(host: InetAddress, port: Int, localHost: InetAddress, localPort: Int) =
    throw UnsupportedOperationException()
}
