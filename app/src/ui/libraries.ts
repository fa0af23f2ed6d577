// Large libraries with default exports. A default import runs the library when the importing module
// is loaded, while a re-export from here runs it on first use.
export { default as Ionicons } from '@expo/vector-icons/Ionicons';
export { default as Animated } from 'react-native-reanimated';
