package com.wemblix.android

import android.app.Activity
import com.bumptech.glide.Glide
import com.bumptech.glide.load.Option
import com.bumptech.glide.request.RequestOptions

private const val OPTIONS = "com.github.penfeizhou.animation.glide.AnimationDecoderOption"

/**
 * Lets Android decode all images of expo-image. The decoders for animations trust the file: a
 * malformed one can crash the app or change its memory. Without them, GIFs don't move.
 */
fun useSystemDecoders(activity: Activity) {
  val options = RequestOptions().dontAnimate()
  for (format in listOf("ANIMATION_GIF", "ANIMATION_WEBP", "ANIMATION_APNG", "AVIF")) {
    options.set(Option.memory("$OPTIONS.DISABLE_${format}_DECODER", false), true)
  }
  // expo-image gets its requests from the same object.
  @Suppress("DEPRECATION")
  Glide.with(activity).applyDefaultRequestOptions(options)
}
