package com.wemblix.network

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
 * When a connection breaks, OkHttp sends the request again by itself. The server may have done already
 * what it was asked for, and would do it twice. So only requests that it can't have taken go out again.
 */
object SendOnce : Interceptor {
  override fun intercept(chain: Interceptor.Chain): Response {
    val request = chain.request()
    val connection = chain.connection()
    if (request.body == null || connection == null) return chain.proceed(request)
    // Closed on this side too it fails before anything is sent, and OkHttp takes another.
    val isLeft = connection.protocol() == Protocol.HTTP_1_1 && isLeftByServer(connection.socket())
    if (isLeft) connection.socket().close()
    try {
      return askForLater(chain.proceed(request))
    } catch (error: IOException) {
      if (isLeft || isRefusal(error)) throw error
      // The one kind of error after which OkHttp gives up.
      throw ProtocolException(error.message).apply { initCause(error) }
    }
  }

  /** OkHttp repeats a request after 408, and after 503 with "Retry-After: 0", unless it should wait. */
  private fun askForLater(response: Response): Response =
    if (response.code == 408 || response.code == 503 && response.header("Retry-After")?.toIntOrNull() == 0)
      response.newBuilder().header("Retry-After", "1").build()
    else response

  /** Servers close connections that nobody uses, some after five seconds. OkHttp looks after ten. */
  private fun isLeftByServer(socket: Socket): Boolean {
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
