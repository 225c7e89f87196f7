import Box from '@mui/material/Box'
import logo from './logo.svg'

/** The logo as a tile on a dark ground, with its glow. */
export function LogoTile({ side = 138 }: { side?: number }) {
  return (
    <Box
      component="img"
      src={logo}
      alt=""
      sx={{
        display: 'block',
        width: side,
        height: side,
        borderRadius: `${side * 0.23}px`,
        border: '1px solid rgba(255, 255, 255, 0.08)',
        boxShadow: '0 18px 60px rgba(23, 92, 230, 0.45)',
      }}
    />
  )
}
