import { Component, type ReactNode } from 'react';

import { reportMobileError } from './errorReports';

interface RenderBoundaryProps {
  /** The rendered record. A new value resets the boundary. */
  record: unknown;
  /** Names what the app was doing, for the report. */
  operation: string;
  /** Rendered after an error; defaults to nothing. */
  fallback?: ReactNode;
  children: ReactNode;
}

interface RenderBoundaryState {
  record: unknown;
  hasFailed: boolean;
}

/** Error boundary for a part of a screen, so that one invalid record doesn't remove the rest. */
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
    // List rows are rendered repeatedly.
    if (!this.hasReported) reportMobileError(error, this.props.operation);
    this.hasReported = true;
  }

  override render() {
    const { fallback = null, children } = this.props;
    return this.state.hasFailed ? fallback : children;
  }
}
