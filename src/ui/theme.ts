/*
 * Builds the one light theme that MUI components read their colours, corners and type sizes from.
 * The constants above it hold the values that are needed in more than one place or are long, so
 * that a change reaches all their uses here.
 */
import { createTheme } from '@mui/material/styles';

const black90 = 'rgba(0, 0, 0, 0.9)';
/**
 * For secondary text, body2 and input labels.
 */
const black50 = 'rgba(0, 0, 0, 0.5)';
/**
 * Shared by dividers and the resting border of outlined inputs.
 */
const outline = '#F2F2F2';
/**
 * The browser goes through this list for each character, so Chinese ones, which Work Sans lacks,
 * come from the next font that has them.
 */
const fontFamily =
  '"Work Sans Variable", "Noto Sans SC", "Noto Sans CJK SC", "PingFang SC", sans-serif';

/** The theme of the MUI controls; our own views take the same values from `theme.css`. */
export const lightTheme = createTheme({
  palette: {
    mode: 'light',
    primary: { main: '#FF6421', contrastText: '#FFFFFF' },
    secondary: { main: '#FF2F2F' },
    error: { main: '#FF2F2F' },
    background: { default: '#FAFAFA', paper: '#FFFFFF' },
    text: { primary: black90, secondary: black50 },
    divider: outline,
  },
  shape: { borderRadius: 8 },
  typography: {
    fontFamily,
    h1: { fontSize: 36, fontWeight: 700 },
    h2: { fontSize: 24, fontWeight: 700 },
    h3: { fontSize: 22, fontWeight: 600 },
    h4: { fontSize: 18, fontWeight: 600 },
    h5: { fontSize: 16, fontWeight: 600 },
    body1: { fontSize: 16 },
    body2: { fontSize: 14, color: black50 },
    button: { fontSize: 16, fontWeight: 600, textTransform: 'none' },
  },
  components: {
    MuiButton: { defaultProps: { disableElevation: true } },
    MuiOutlinedInput: {
      styleOverrides: {
        root: {
          borderRadius: 4,
          '& .MuiOutlinedInput-notchedOutline': { borderColor: outline },
          '&.Mui-focused .MuiOutlinedInput-notchedOutline': { borderWidth: 1 },
        },
      },
    },
    MuiInputLabel: { styleOverrides: { root: { color: black50 } } },
  },
});
