import { Component, type ReactNode } from 'react';

import { reportMobileError } from './errorReports';

interface RenderBoundaryProps {
  /** What is drawn. When it changes, drawing is tried anew. */
  record: unknown;
  /** What the app was doing, for the report. */
  operation: string;
  /** Stands in for what can't be drawn; nothing does where nothing is said. */
  fallback?: ReactNode;
  children: ReactNode;
}

interface RenderBoundaryState {
  record: unknown;
  hasFailed: boolean;
}

/** Around a part of a screen: one odd record must not take away all that stands beside it. */
export class RenderBoundary extends Component<RenderBoundaryProps, RenderBoundaryState> {
  override state: RenderBoundaryState = { record: this.props.record, hasFailed: false };
  private hasReported = false;

  static getDerivedStateFromProps({ record }: RenderBoundaryProps, state: RenderBoundaryState) {
    return record === state.record ? null : { record, hasFailed: false };
  }

  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  override componentDidCatch(error: unknown) {
    // Rows are tried anew with each drawing of their screen.
    if (!this.hasReported) reportMobileError(error, this.props.operation);
    this.hasReported = true;
  }

  override render() {
    const { fallback = null, children } = this.props;
    return this.state.hasFailed ? fallback : children;
  }
}
