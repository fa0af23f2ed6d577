package com.wemblix.android

import android.content.Intent
import android.content.res.Configuration
import android.net.Uri
import android.os.Build
import android.os.Bundle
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

  /** `MainActivity` calls this first, because it doesn't pass on the saved state. */
  protected fun prepareIntent(savedInstanceState: Bundle?) {
    // A restarted activity gets its old intent again, which would repeat a share.
    if (savedInstanceState != null ||
      (intent.flags and Intent.FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY) != 0) {
      intent = Intent(Intent.ACTION_MAIN)
    }
    nameSharedFile(intent)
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
    nameSharedFile(intent)
    super.onNewIntent(intent)
    // While the app is starting, only libraries receive new intents: the app reads this one later.
    val isShare = intent.action == Intent.ACTION_SEND || intent.action == Intent.ACTION_SEND_MULTIPLE
    setIntent(if (isShare) Intent(Intent.ACTION_VIEW, Uri.parse("wemblet://expo-sharing")) else intent)
  }

  /** Shared text files have a text type, but no text: the app would read an empty one. */
  private fun nameSharedFile(share: Intent) {
    val isFile = share.hasExtra(Intent.EXTRA_STREAM) && !share.hasExtra(Intent.EXTRA_TEXT)
    if (isFile && share.type == "text/plain") share.type = "application/octet-stream"
  }

  override fun startActivityForResult(intent: Intent, requestCode: Int) {
    if (requestCode == SHARE_FILE) fileSaver.addTo(intent)
    super.startActivityForResult(intent, requestCode)
  }

  override fun onActivityResult(requestCode: Int, resultCode: Int, data: Intent?) {
    super.onActivityResult(requestCode, resultCode, data)
    if (requestCode == SHARE_FILE) fileSaver.onResult(data?.data)
  }

  override fun onSaveInstanceState(outState: Bundle) {
    super.onSaveInstanceState(outState)
    fileSaver.saveState(outState)
  }

  override fun onRestoreInstanceState(savedInstanceState: Bundle) {
    super.onRestoreInstanceState(savedInstanceState)
    fileSaver.restoreState(savedInstanceState)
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
