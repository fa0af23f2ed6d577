package com.wemblix.android

import java.net.InetAddress
import java.net.Socket
import java.util.Collections
import java.util.WeakHashMap
import java.util.concurrent.TimeUnit
import javax.net.SocketFactory
import okhttp3.Call
import okhttp3.EventListener
import okhttp3.Interceptor
import okhttp3.OkHttpClient
import okhttp3.Protocol
import okhttp3.Response
import okhttp3.internal.connection.RealCall

/**
 * All requests to a server share one HTTP/2 connection, and wait while a large one is written to
 * it. This interceptor sends large requests over HTTP/1.1, where each has its own connection.
 */
object SeparateUploads : EventListener(), Interceptor {
  private const val MAX_SHARED_BYTES = 64 * 1024

  /** Contains the upload of a call. It is canceled with the call, even after it has a response. */
  private val uploads = Collections.synchronizedMap(WeakHashMap<Call, Call>())

  override fun intercept(chain: Interceptor.Chain): Response {
    val request = chain.request()
    val size = request.body?.contentLength() ?: 0
    if (size <= MAX_SHARED_BYTES) return chain.proceed(request)

    val call = chain.call()
    val upload = uploadClient((call as RealCall).client).newCall(request)
    uploads[call] = upload
    // The call may have been canceled before its upload was known.
    if (call.isCanceled()) upload.cancel()
    return upload.execute()
  }

  override fun canceled(call: Call) {
    uploads[call]?.cancel()
  }

  /** Keeps the settings of the call, such as whether it follows redirects. */
  private fun uploadClient(client: OkHttpClient): OkHttpClient =
    client
      .newBuilder()
      .apply { interceptors().remove(this@SeparateUploads) }
      .protocols(listOf(Protocol.HTTP_1_1))
      .socketFactory(SmallSendBuffers)
      // HTTP/1.1 has no pings to detect a lost connection. The first timeout applies to each 64 KB
      // of the request, the second to the response.
      .writeTimeout(1, TimeUnit.MINUTES)
      .readTimeout(2, TimeUnit.MINUTES)
      .build()
}

/**
 * Android would buffer megabytes, which delay all other connections. A smaller buffer than this one
 * would slow down uploads to distant servers.
 */
private object SmallSendBuffers : SocketFactory() {
  override fun createSocket() = Socket().apply { sendBufferSize = 128 * 1024 }

  // OkHttp only creates unconnected sockets.
  override fun createSocket(host: String, port: Int) = throw UnsupportedOperationException()

  override fun createSocket(host: InetAddress, port: Int) = throw UnsupportedOperationException()

  override fun createSocket(host: String, port: Int, localHost: InetAddress, localPort: Int) =
    throw UnsupportedOperationException()

  override fun createSocket(host: InetAddress, port: Int, localHost: InetAddress, localPort: Int) =
    throw UnsupportedOperationException()
}
