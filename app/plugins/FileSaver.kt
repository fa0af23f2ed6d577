// The replacements of `getParcelable` need Android 13.
@file:Suppress("DEPRECATION")

package com.wemblix.android

import android.app.Activity
import android.content.Intent
import android.net.Uri
import android.os.Bundle
import android.provider.DocumentsContract
import android.widget.Toast
import kotlin.concurrent.thread

private const val SHARED_FILE = "sharedFile"

/**
 * Adds "Files" to the share sheet, which otherwise only sends a file to other apps, and copies the
 * file to the place that the user selects.
 */
class FileSaver(private val activity: Activity) {
  private var sharedFile: Uri? = null

  fun addTo(shareSheet: Intent) {
    val share = shareSheet.getParcelableExtra<Intent>(Intent.EXTRA_INTENT) ?: return
    val file = share.getParcelableExtra<Uri>(Intent.EXTRA_STREAM) ?: return
    val save = Intent(Intent.ACTION_CREATE_DOCUMENT)
      .addCategory(Intent.CATEGORY_OPENABLE)
      .setType(share.type)
      .putExtra(Intent.EXTRA_TITLE, file.lastPathSegment)
    shareSheet.putExtra(Intent.EXTRA_INITIAL_INTENTS, arrayOf(save))
    sharedFile = file
  }

  fun onResult(result: Uri?) {
    val file = sharedFile
    sharedFile = null
    if (file != null && result != null && isDocument(result)) thread { copy(file, result) }
  }

  /** Another app could return the address of a file in this app, which is never a document. */
  private fun isDocument(address: Uri) =
    address.scheme == "content" && address.pathSegments.firstOrNull() == "document"

  private fun copy(file: Uri, document: Uri) {
    val resolver = activity.contentResolver
    try {
      resolver.openInputStream(file)!!.use { input ->
        resolver.openOutputStream(document, "wt")!!.use { output -> input.copyTo(output) }
      }
    } catch (error: Exception) {
      // An incomplete file would look like a saved one.
      runCatching { DocumentsContract.deleteDocument(resolver, document) }
      activity.runOnUiThread {
        Toast.makeText(activity, error.localizedMessage ?: "$error", Toast.LENGTH_LONG).show()
      }
    }
  }

  /** Android may end the app while the user selects a place. */
  fun saveState(state: Bundle) = state.putParcelable(SHARED_FILE, sharedFile)

  fun restoreState(state: Bundle) {
    sharedFile = state.getParcelable(SHARED_FILE)
  }
}
