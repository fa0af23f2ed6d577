package com.wemblix.android

import android.content.Intent
import android.net.Uri
import android.os.Bundle

private const val PICKER = "picker"
private const val NO_PICKER = -1

/**
 * Keeps the files that the user picks for a message if Android ends the app meanwhile. They then
 * arrive like files shared by another app, and the user selects the chat again.
 */
class PickedFiles {
  /** The last picker, by its request code. */
  private var picker = NO_PICKER
  private var isInterrupted = false

  fun onRequest(intent: Intent, requestCode: Int) {
    // Only pickers ask for a type of files, and only those of chats allow several. The camera does
    // neither: `attachments/recoveredPhoto` finds its photo.
    val isForChat = intent.type != null && intent.getBooleanExtra(Intent.EXTRA_ALLOW_MULTIPLE, true)
    picker = if (isForChat) requestCode else NO_PICKER
    isInterrupted = false
  }

  /** Returns the picked files as a share if nothing waits for them any more. */
  fun shareAfterRestart(requestCode: Int, result: Intent?): Intent? {
    if (!isInterrupted || requestCode != picker) return null
    val clip = result?.clipData
    val files = buildSet<Uri?> {
      add(result?.data)
      for (index in 0 until (clip?.itemCount ?: 0)) add(clip?.getItemAt(index)?.uri)
    }.filterNotNull()
    if (files.isEmpty()) return null
    return Intent(Intent.ACTION_SEND_MULTIPLE)
      .setType("*/*")
      .putParcelableArrayListExtra(Intent.EXTRA_STREAM, ArrayList(files))
  }

  fun saveState(state: Bundle) = state.putInt(PICKER, picker)

  fun restoreState(state: Bundle) {
    picker = state.getInt(PICKER, NO_PICKER)
    isInterrupted = true
  }
}
