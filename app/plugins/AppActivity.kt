package com.wemblix.android

import android.content.Intent
import android.content.res.Configuration
import android.net.Uri
import android.os.Build
import android.os.Bundle
import android.view.KeyEvent
import android.view.MotionEvent
import androidx.appcompat.app.AppCompatDelegate
import com.facebook.react.ReactActivity
import com.facebook.react.uimanager.DisplayMetricsHolder
import kotlin.concurrent.thread

/** The request code that expo-sharing opens the share sheet with. */
private const val SHARE_FILE = 8524

/** Extends React Native's activity. The generated `MainActivity` inherits from this one. */
abstract class AppActivity : ReactActivity() {
  private val fileSaver = FileSaver(this)
  private val pickedFiles = PickedFiles()

  /** `MainActivity` calls this first, because it doesn't pass on the saved state. */
  protected fun prepareIntent(savedInstanceState: Bundle?) {
    // A restarted activity gets its old intent again, which would repeat a share.
    if (savedInstanceState != null ||
      (intent.flags and Intent.FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY) != 0) {
      intent = Intent(Intent.ACTION_MAIN)
    }
    setShareType(intent)
  }

  override fun onCreate(savedInstanceState: Bundle?) {
    super.onCreate(savedInstanceState)
    useOwnDensity()
    // On these versions, expo-splash-screen removes its exit listener when the user leaves the app.
    // The splash screen could then stay forever. Without a listener, Android removes it.
    if (Build.VERSION.SDK_INT in Build.VERSION_CODES.S..Build.VERSION_CODES.TIRAMISU) {
      splashScreen.clearOnExitAnimationListener()
    }
  }

  /** Earlier, this would delay the start of React Native. Its root view has no images yet. */
  override fun onContentChanged() {
    super.onContentChanged()
    useSystemDecoders(this)
  }

  override fun onRestart() {
    super.onRestart()
    // Connections can be lost while the phone sleeps. Requests would wait for them.
    thread { AppNetwork.closeIdleConnections() }
  }

  override fun onNewIntent(intent: Intent) {
    setShareType(intent)
    super.onNewIntent(intent)
    // While the app is starting, only libraries receive new intents: the app reads this one later.
    val isShare = intent.action == Intent.ACTION_SEND || intent.action == Intent.ACTION_SEND_MULTIPLE
    setIntent(if (isShare) Intent(Intent.ACTION_VIEW, Uri.parse("wemblet://expo-sharing")) else intent)
  }

  /**
   * expo-sharing reads a plain text if the type is `text/plain`, and otherwise a file. But text
   * files can also have this type, and other apps share formatted texts and HTML.
   */
  private fun setShareType(share: Intent) {
    if (share.action != Intent.ACTION_SEND) return
    val text = share.getCharSequenceExtra(Intent.EXTRA_TEXT)?.toString()
    if (text == null) {
      if (share.type == "text/plain") share.type = "application/octet-stream"
    } else {
      share.putExtra(Intent.EXTRA_TEXT, text)
      if (!share.hasExtra(Intent.EXTRA_STREAM)) share.type = "text/plain"
    }
  }

  override fun startActivityForResult(intent: Intent, requestCode: Int, options: Bundle?) {
    if (requestCode == SHARE_FILE) fileSaver.addTo(intent)
    pickedFiles.onRequest(intent, requestCode)
    super.startActivityForResult(intent, requestCode, options)
  }

  override fun onActivityResult(requestCode: Int, resultCode: Int, data: Intent?) {
    val share = pickedFiles.shareAfterRestart(requestCode, data)
    if (share != null) {
      // If only the activity was restarted, a library still waits for its picker.
      super.onActivityResult(requestCode, RESULT_CANCELED, null)
      onNewIntent(share)
      return
    }
    super.onActivityResult(requestCode, resultCode, data)
    if (requestCode == SHARE_FILE) fileSaver.onResult(data?.data)
  }

  override fun onSaveInstanceState(outState: Bundle) {
    super.onSaveInstanceState(outState)
    fileSaver.saveState(outState)
    pickedFiles.saveState(outState)
  }

  override fun onRestoreInstanceState(savedInstanceState: Bundle) {
    super.onRestoreInstanceState(savedInstanceState)
    fileSaver.restoreState(savedInstanceState)
    pickedFiles.restoreState(savedInstanceState)
  }

  /**
   * React Native uses the density of the phone's main display, even if the app is on another one.
   * It does so again after each rotation, so the density is checked before each frame.
   */
  private fun useOwnDensity() {
    DisplayMetricsHolder.initDisplayMetrics(this)
    window.decorView.viewTreeObserver.addOnPreDrawListener {
      val density = resources.displayMetrics.density
      if (DisplayMetricsHolder.getScreenDisplayMetrics().density != density) {
        DisplayMetricsHolder.initDisplayMetrics(this)
        DisplayMetricsHolder.getScreenDisplayMetrics().density = density
      }
      true
    }
  }

  override fun dispatchKeyEvent(event: KeyEvent): Boolean =
    dispatchKey(event) { super.dispatchKeyEvent(event) }

  override fun dispatchTouchEvent(event: MotionEvent): Boolean {
    if (event.actionMasked == MotionEvent.ACTION_DOWN) restoreNightMode()
    return try {
      super.dispatchTouchEvent(event)
    } catch (_: IllegalArgumentException) {
      // Android's scroll views sometimes throw this when several fingers touch them.
      false
    }
  }

  /**
   * Loading the WebView library resets the activity to the night mode of the system. If the user
   * has selected the other one, text cursors and selections would be invisible.
   */
  private fun restoreNightMode() {
    val selected = when (AppCompatDelegate.getDefaultNightMode()) {
      AppCompatDelegate.MODE_NIGHT_YES -> Configuration.UI_MODE_NIGHT_YES
      AppCompatDelegate.MODE_NIGHT_NO -> Configuration.UI_MODE_NIGHT_NO
      else -> return
    }
    val current = resources.configuration.uiMode and Configuration.UI_MODE_NIGHT_MASK
    if (current != selected) onConfigurationChanged(resources.configuration)
  }
}
