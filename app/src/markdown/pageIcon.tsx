/*
 * Draws a small page with a folded corner as an SVG, with text lines and chart bars on it. The
 * geometry comes from PAGE_ICON and the colours from the tokens and pageIconBars.
 */
import { pageIconBars, type Tokens } from '@wemblix/client/appearance';
import { PAGE_ICON } from '@wemblix/client/markdown';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import Svg, { Path, Rect } from 'react-native-svg';

const { width: WIDTH, height: HEIGHT, radius, foldX, foldY, lines, bars, barWidth } = PAGE_ICON;

/**
 * A quarter circle as a relative arc; x and y are 1 or -1 and give its direction. SHEET runs
 * counterclockwise, which the sweep flag 0 matches: reversed, the corners would curve inwards.
 */
const round = (x: number, y: number) => `a${radius} ${radius} 0 0 0 ${x * radius} ${y * radius}`;
const SHEET = `M${foldX} 0H${radius}${round(-1, 1)}V${HEIGHT - radius}${round(1, 1)}H${WIDTH - radius}${round(1, -1)}V${foldY}H${foldX}Z`;
/**
 * The triangle fills half of the corner that SHEET leaves out.
 */
const FOLD = `M${foldX} 0V${foldY}H${WIDTH}Z`;

interface PageIconProps {
  colors: Tokens;
  width?: number;
  style?: StyleProp<ViewStyle>;
}

export function PageIcon({ colors, width = WIDTH, style }: PageIconProps) {
  // Keeps the proportions of the viewBox: twice the width gives twice the height.
  const height = (width * HEIGHT) / WIDTH;
  return (
    <View
      aria-hidden
      importantForAccessibility="no-hide-descendants"
      style={[{ width, height }, style]}
    >
      <Svg width={width} height={height} viewBox={`0 0 ${WIDTH} ${HEIGHT}`}>
        <Path d={SHEET} fill={colors.pageIconSheet} />
        <Path d={FOLD} fill={colors.pageIconFold} />
        {lines.map(({ color, ...line }) => (
          <Rect key={line.y} {...line} rx={line.height / 2} fill={colors[color]} />
        ))}
        {bars.map((bar, index) => (
          <Rect
            key={bar.x}
            {...bar}
            width={barWidth}
            rx={barWidth / 2}
            fill={pageIconBars[index]}
          />
        ))}
      </Svg>
    </View>
  );
}
