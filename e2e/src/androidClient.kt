package com.wemblix.android

import java.util.concurrent.TimeUnit
import kotlin.system.exitProcess
import okhttp3.Protocol
import okhttp3.Request
import okhttp3.RequestBody.Companion.toRequestBody

/** Uses the HTTP client of the Android app, with pings every 2 seconds instead of 20. */
fun main(args: Array<String>) {
  val client =
    AppNetwork.createNewNetworkModuleClient()
      .newBuilder()
      .protocols(listOf(Protocol.H2_PRIOR_KNOWLEDGE))
      .pingInterval(2, TimeUnit.SECONDS)
      .build()
  fun call(procedure: String, body: String = "{}") =
    client.newCall(
      Request.Builder().url("${args.single()}/rpc/$procedure").post(body.toRequestBody()).build()
    )

  val events = call("threads/subscribe").execute().body!!.source()
  events.readUtf8LineStrict()
  println("Next connection to ${client.dns.lookup("server").first()}")

  repeat(2) { println("Downloaded ${call("artifacts/getById").execute().body!!.string()}") }
  val upload = call("threads/send", "x".repeat(100_000))
  println("Sent again: ${runCatching { upload.execute() }.isSuccess}")

  println("Downloaded ${call("artifacts/get").execute().body!!.bytes().size} bytes")
  val now = System.currentTimeMillis()
  // Each event is the time at which it was sent.
  while (events.readUtf8LineStrict().toLong() < now) continue
  println("Received another event")

  val canceled = call("artifacts/get")
  val file = canceled.execute().body!!
  canceled.cancel()
  println("Canceled: ${runCatching { file.bytes() }.isFailure}")
  exitProcess(0)
}
