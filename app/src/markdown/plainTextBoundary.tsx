/*
 * Catches errors thrown while its children render, reports them, and shows the raw text instead. A
 * changed text clears the failure, so formatting gets another try.
 */
import { typeScale } from '@wemblix/client/appearance';
import { Component, type ReactNode } from 'react';
import { Text } from 'react-native';

import { reportMobileError } from '../monitoring/errorReports';

interface PlainTextProps {
  text: string;
  color: string;
}

/** A text as it was written. */
export const PlainText = ({ text, color }: PlainTextProps) => (
  <Text style={[typeScale.body, { color }]}>{text}</Text>
);

interface PlainTextBoundaryProps extends PlainTextProps {
  children: ReactNode;
}

/** Shows the plain text when formatting it fails: one message must not close its chat. */
export class PlainTextBoundary extends Component<PlainTextBoundaryProps> {
  override state = { failed: false };

  /**
   * Runs before componentDidCatch and sets the state for the fallback; the reporting is left to
   * componentDidCatch, where side effects are allowed.
   */
  static getDerivedStateFromError() {
    return { failed: true };
  }

  override componentDidCatch(error: unknown) {
    reportMobileError(error, 'markdown.render');
  }

  /**
   * Comparing with the previous text prevents a loop: resetting after every update would render
   * the failing children again and again.
   */
  override componentDidUpdate({ text }: PlainTextBoundaryProps) {
    if (this.state.failed && text !== this.props.text) this.setState({ failed: false });
  }

  override render() {
    const { text, color, children } = this.props;
    return this.state.failed ? <PlainText text={text} color={color} /> : children;
  }
}
