package com.wemblix.android

import java.io.IOException
import java.net.ProtocolException
import java.net.Socket
import java.net.SocketTimeoutException
import okhttp3.Interceptor
import okhttp3.Protocol
import okhttp3.Response
import okhttp3.internal.http2.ConnectionShutdownException
import okhttp3.internal.http2.ErrorCode
import okhttp3.internal.http2.StreamResetException

/**
 * OkHttp resends a request after a connection error, although the server may have processed it.
 * This interceptor allows that only if the server can't have received the request.
 */
object SendOnce : Interceptor {
  override fun intercept(chain: Interceptor.Chain): Response {
    val request = chain.request()
    val connection = chain.connection()
    if (request.body == null || connection == null) return chain.proceed(request)
    // Closing it on this side makes the request fail before it is sent; OkHttp then opens a new
    // one.
    val isClosed = connection.protocol() == Protocol.HTTP_1_1 && isClosedByServer(connection.socket())
    if (isClosed) connection.socket().close()
    try {
      return delayRetry(chain.proceed(request))
    } catch (error: IOException) {
      if (isClosed || isRefusal(error)) throw error
      // OkHttp never retries after a `ProtocolException`.
      throw ProtocolException(error.message).apply { initCause(error) }
    }
  }

  /** OkHttp retries after 408, and after 503 with "Retry-After: 0", unless there is a delay. */
  private fun delayRetry(response: Response): Response =
    if (response.code == 408 || response.code == 503 && response.header("Retry-After")?.toIntOrNull() == 0)
      response.newBuilder().header("Retry-After", "1").build()
    else response

  /** Servers close idle connections, some after five seconds. OkHttp only checks after ten. */
  private fun isClosedByServer(socket: Socket): Boolean {
    val timeout = socket.soTimeout
    return try {
      socket.soTimeout = 1
      socket.getInputStream().read()
      true
    } catch (error: IOException) {
      error !is SocketTimeoutException
    } finally {
      socket.soTimeout = timeout
    }
  }

  private fun isRefusal(error: IOException) =
    error is ConnectionShutdownException ||
      (error is StreamResetException && error.errorCode == ErrorCode.REFUSED_STREAM)
}
