package com.wemblix.android

import android.app.Activity
import android.view.KeyEvent
import android.view.View
import android.view.ViewGroup
import android.webkit.WebView
import com.facebook.react.uimanager.util.ReactFindViewUtil
import com.facebook.react.views.textinput.ReactEditText

/** The `nativeID` of the text field in `composer/mentionField`. */
private const val MESSAGE_FIELD = "message-field"

/**
 * Sends letters to the field for messages unless something else takes them. Android would focus
 * the first control of the screen: the letters would be lost, and the next space would press it.
 */
fun Activity.dispatchKey(event: KeyEvent, dispatch: () -> Boolean): Boolean {
  val focused = currentFocus
  if (focused is ReactEditText && event.keyCode == KeyEvent.KEYCODE_ENTER)
    return keepFocus(focused, dispatch)
  // A field that is covered by a sheet doesn't accept the focus.
  if (isLetter(event) && !takesLetters(focused))
    ReactFindViewUtil.findView(window.decorView, MESSAGE_FIELD)?.requestFocus()
  return dispatch()
}

/** React Native removes the focus from a submitted field, and the first control would get it. */
private fun keepFocus(field: ReactEditText, dispatch: () -> Boolean): Boolean {
  val root = field.rootView as ViewGroup
  val focusability = root.descendantFocusability
  root.descendantFocusability = ViewGroup.FOCUS_BLOCK_DESCENDANTS
  val isHandled = dispatch()
  root.descendantFocusability = focusability
  // With a touch keyboard, it stays without focus, which closes the keyboard.
  if (!field.isInTouchMode) field.requestFocus()
  return isHandled
}

/** A key combination without a character is a shortcut. "AltGr" also types letters. */
private fun isLetter(event: KeyEvent) =
  event.action == KeyEvent.ACTION_DOWN && event.isPrintingKey && event.unicodeChar != 0

private fun takesLetters(view: View?) = view is WebView || view?.onCheckIsTextEditor() == true
