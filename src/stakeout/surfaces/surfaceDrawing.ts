/*
 * Draws a surface mesh as a custom layer of MapLibre, coloured by height, and tells where the
 * rover's pole appears on screen. The map calls onAdd, which makes the WebGL objects, then render
 * for each frame, and onRemove, which frees them. setLook and setPole only store their value and
 * ask for a repaint. Each frame builds one matrix around the surface's middle, used by the shader
 * for the mesh and by #projectPole for the pole, so the two stay aligned.
 */
import type { CustomLayerInterface, CustomRenderMethodInput, Map as MapLibre } from 'maplibre-gl'
import { ValueHolder } from '../../app/valueHolder.ts'
import type { LatLon } from '../../geodesy/coordinates.ts'
import type { ScreenPoint } from '../../map/mapCamera.ts'
import { mercatorX, mercatorY, type SurfaceMesh, VERTEX_NUMBERS } from './surfaceMesh.ts'

/** From the lowest height to the highest. */
export const heightColors = ['#1B5E20', '#66BB6A', '#FFF176', '#EF6C00', '#6D4C41']

export interface SurfaceLook {
  /** As a body, lit from the north-west, instead of flat on the map. */
  is3d: boolean
  /**
   * Even when set, the edges vanish once the usual one is no longer than FADED_EDGE_PIXELS on
   * screen.
   */
  showsTriangles: boolean
  /** By how much the body's heights are stretched. */
  exaggeration: number
}

/** The rover over the surface: where it stands, the height of the design there and its own. */
export interface SurfacePole extends LatLon {
  designM: number
  measuredM: number
}

/**
 * a_part sorts the vertices: above 1.5 is a foot, set down on the map at height 0; above 0.5 keeps
 * its normal unstretched; the rest is the surface. Stretching heights by k tilts a normal to (k·x,
 * k·y, z), hence the scaling. A height at 0.6 of the range gives 2.4: the third colour with 40 %
 * of the fourth. The cap of 3 keeps the highest point within the five colours, and a level surface
 * takes the middle one. Light ranges from 0.42 to 1; level ground gets about 0.83.
 */
const vertexShader = `#version 300 es
precision highp float;
uniform mat4 u_matrix;
uniform bool u_is3d;
uniform float u_range, u_exaggeration, u_base, u_darken;
uniform vec3 u_colors[5];
in vec3 a_place;
in vec3 a_normal;
in float a_part;
out vec3 v_color;

void main() {
  bool isFoot = a_part > 1.5;
  float height = isFoot ? 0.0 : a_place.z * u_exaggeration + u_base;
  gl_Position = u_matrix * vec4(a_place.xy, u_is3d ? height : 0.0, 1.0);
  float share = u_range > 0.000001 ? (isFoot ? 0.0 : clamp(a_place.z / u_range, 0.0, 1.0)) : 0.5;
  int step = min(3, int(share * 4.0));
  vec3 color = mix(u_colors[step], u_colors[step + 1], share * 4.0 - float(step));
  if (u_is3d) {
    vec3 normal = a_part > 0.5 ? a_normal : a_normal * vec3(u_exaggeration, u_exaggeration, 1.0);
    float size = length(normal);
    float light = size > 0.0 ? dot(normal / size, vec3(-0.5, 0.5, 0.70710678)) : 0.70710678;
    color *= clamp(light, 0.0, 1.0) * 0.58 + 0.42;
    if (a_part > 0.5) color *= isFoot ? 0.45 : 0.85;
  }
  v_color = color * u_darken;
}`

const fragmentShader = `#version 300 es
precision mediump float;
uniform float u_opacity;
in vec3 v_color;
out vec4 color;

void main() {
  // The map wants colours multiplied by their opacity.
  color = vec4(v_color * u_opacity, u_opacity);
}`

/** Shorter edges would cover the colours between them; from twice this length they are drawn in full. */
const FADED_EDGE_PIXELS = 4

/** The median of a thousand edges, in metres. */
function usualEdgeLength({ edges, vertices }: SurfaceMesh): number {
  // Each edge takes two entries, so 10,000 edges have 20,000 and every tenth is measured. Lengths
  // are taken in plan, without the height.
  const step = Math.max(1, Math.floor(edges.length / 2000))
  const lengths: number[] = []
  for (let edge = 0; 2 * edge < edges.length; edge += step) {
    const [a, b] = [edges[2 * edge] * VERTEX_NUMBERS, edges[2 * edge + 1] * VERTEX_NUMBERS]
    lengths.push(Math.hypot(vertices[a] - vertices[b], vertices[a + 1] - vertices[b + 1]))
  }
  // A mesh without edges gives 0, which keeps render from drawing any.
  return lengths.sort((a, b) => a - b)[lengths.length >> 1] ?? 0
}

/** Draws a surface on the map, in plan and as a body, from the same buffers. */
export class SurfaceDrawing implements CustomLayerInterface {
  readonly id = 'srf-fill'
  readonly type = 'custom'
  readonly renderingMode = '3d'
  /** Both ends of the rover's pole on screen, the design's first; none while it isn't drawn. */
  readonly poleOnScreen = new ValueHolder<[ScreenPoint, ScreenPoint] | undefined>(undefined)

  readonly #mesh: SurfaceMesh
  readonly #rangeM: number
  readonly #minHeightM: number
  readonly #edgeM: number
  #look: SurfaceLook = { is3d: false, showsTriangles: true, exaggeration: 1 }
  #pole: SurfacePole | undefined
  #map: MapLibre | undefined
  #parts: GlParts | undefined

  constructor(mesh: SurfaceMesh, minHeightM: number, maxHeightM: number) {
    this.#mesh = mesh
    this.#minHeightM = minHeightM
    this.#rangeM = maxHeightM - minHeightM
    this.#edgeM = usualEdgeLength(mesh)
  }

  /**
   * Before onAdd there is no map to repaint; the look is kept for the first frame.
   */
  setLook(look: SurfaceLook): void {
    this.#look = look
    this.#map?.triggerRepaint()
  }

  setPole(pole: SurfacePole | undefined): void {
    this.#pole = pole
    this.#map?.triggerRepaint()
  }

  onAdd(map: MapLibre, gl: WebGL2RenderingContext): void {
    this.#map = map
    this.#parts = makeParts(gl, this.#mesh)
  }

  onRemove(_map: MapLibre, gl: WebGL2RenderingContext): void {
    if (this.#parts) deleteParts(gl, this.#parts)
    this.#parts = undefined
    this.#map = undefined
    // No later frame would clear it, and a pole would stay on screen without its surface.
    this.poleOnScreen.value = undefined
  }

  render(gl: WebGL2RenderingContext, { defaultProjectionData }: CustomRenderMethodInput): void {
    const parts = this.#parts
    if (!parts) return
    const { is3d, showsTriangles, exaggeration } = this.#look
    const matrix = this.#matrixAroundMiddle([...defaultProjectionData.mainMatrix])
    const { program, uniforms } = parts
    // biome-ignore lint/correctness/useHookAtTopLevel: a method of WebGL
    gl.useProgram(program)
    // Brings back the attribute layout that makeParts recorded.
    gl.bindVertexArray(parts.vertexArray)
    gl.uniformMatrix4fv(uniforms.u_matrix, false, matrix)
    gl.uniform1i(uniforms.u_is3d, is3d ? 1 : 0)
    gl.uniform1f(uniforms.u_range, this.#rangeM)
    gl.uniform1f(uniforms.u_exaggeration, exaggeration)
    gl.uniform1f(uniforms.u_base, this.#baseM)
    gl.uniform3fv(uniforms.u_colors, heightColors.flatMap(rgbOf))
    gl.uniform1f(uniforms.u_darken, 1)
    gl.uniform1f(uniforms.u_opacity, is3d ? 1 : 0.55)
    // Triangles show from both sides, whichever way their corners run.
    gl.disable(gl.CULL_FACE)
    gl.disable(gl.STENCIL_TEST)
    if (is3d) {
      // The body has a depth of its own: what the map has drawn lies under it.
      gl.enable(gl.DEPTH_TEST)
      // Must come before the clear: WebGL leaves the depth buffer as it is while depth writing is
      // off.
      gl.depthMask(true)
      gl.depthFunc(gl.LEQUAL)
      gl.depthRange(0, 1)
      gl.clearDepth(1)
      gl.clear(gl.DEPTH_BUFFER_BIT)
      // Edges win over the triangles that they bound.
      gl.enable(gl.POLYGON_OFFSET_FILL)
      // Pushes the triangles slightly back in depth, so that edges at the same place pass the
      // LEQUAL test. It is switched off again after the triangles.
      gl.polygonOffset(1, 1)
    } else gl.disable(gl.DEPTH_TEST)

    // The vertex array holds a single index buffer, and makeParts and the last frame may have left
    // the edges in it.
    gl.bindBuffer(gl.ELEMENT_ARRAY_BUFFER, parts.triangles)
    // The indices of the plan come first in the buffer; those after surfaceIndexCount are drawn
    // for the body only.
    const count = is3d ? this.#mesh.triangles.length : this.#mesh.surfaceIndexCount
    gl.drawElements(gl.TRIANGLES, count, gl.UNSIGNED_INT, 0)
    gl.disable(gl.POLYGON_OFFSET_FILL)
    // The map's world is 512 pixels wide at zoom 0 and doubles with each level. At zoom 18 a metre
    // on the equator takes about 3.3 pixels, so edges of 3 m come to 10.
    const edgePixels = this.#edgeM * this.#mesh.metre * 512 * 2 ** (this.#map?.getZoom() ?? 0)
    if (showsTriangles && edgePixels > FADED_EDGE_PIXELS) {
      gl.uniform1f(uniforms.u_darken, is3d ? 0.6 : 0.35)
      // Fades in between 4 and 8 pixels: an edge of 6 gives 6 / 4 - 1 = 0.5.
      const strength = Math.min(1, edgePixels / FADED_EDGE_PIXELS - 1)
      gl.uniform1f(uniforms.u_opacity, (is3d ? 1 : 0.55) * strength)
      gl.bindBuffer(gl.ELEMENT_ARRAY_BUFFER, parts.edges)
      gl.drawElements(gl.LINES, this.#mesh.edges.length, gl.UNSIGNED_INT, 0)
    }
    // Otherwise index buffers that the map binds next would end up in this vertex array.
    gl.bindVertexArray(null)
    this.#projectPole(gl, matrix)
  }

  /** Height of the lowest corner over the map, so that the body has walls all around. */
  get #baseM(): number {
    // A range of 40 m stretched twice gives 12 m; a level surface still gets 2 m.
    return Math.max(2, this.#rangeM * this.#look.exaggeration * 0.15)
  }

  /** From metres around the surface's middle to the screen, multiplied in 64 bits: a millimetre of the world needs them. */
  #matrixAroundMiddle(world: number[]): number[] {
    const { middleX, middleY, metre } = this.#mesh
    // The 16 numbers run column by column, as WebGL takes them: column 1 is at 4 to 7.
    const column = (index: number) => world.slice(4 * index, 4 * index + 4)
    const [x, y, z, offset] = [0, 1, 2, 3].map(column)
    return [
      ...x.map((value) => value * metre),
      // The world's second axis points south.
      ...y.map((value) => -value * metre),
      ...z.map((value) => value * metre),
      ...offset.map((value, row) => x[row] * middleX + y[row] * middleY + value),
    ]
  }

  /**
   * Repeats the vertex shader's placing on the processor for the two ends of the pole. It needs
   * the same matrix, exaggeration and base as the frame just drawn.
   */
  #projectPole(gl: WebGL2RenderingContext, matrix: number[]): void {
    const pole = this.#pole
    const { is3d, exaggeration } = this.#look
    if (!pole || !is3d) {
      this.poleOnScreen.value = undefined
      return
    }
    const { middleX, middleY, metre } = this.#mesh
    const east = (mercatorX(pole.lonDeg) - middleX) / metre
    // Mercator's y grows southwards, so the difference is reversed to count north.
    const north = (middleY - mercatorY(pole.latDeg)) / metre
    const canvas = gl.canvas as HTMLCanvasElement
    // Keeps the rover's end from sinking below the map. With a lowest height of 1200, a base of 12
    // and a stretch of 2 the limit is 1194, which lands at (1194 - 1200) * 2 + 12 = 0.
    const ends = [pole.designM, Math.max(this.#minHeightM - this.#baseM / exaggeration, pole.measuredM)].map(
      (heightM) => {
        const place = [east, north, (heightM - this.#minHeightM) * exaggeration + this.#baseM, 1]
        const [x, y, , w] = [0, 1, 2, 3].map((row) =>
          place.reduce((sum, value, column) => sum + matrix[4 * column + row] * value, 0),
        )
        // From the range -1 to 1 to CSS pixels: x / w = 0.5 on a canvas 400 wide gives 300. Screen
        // y runs downwards, hence the minus.
        return {
          x: ((x / w + 1) / 2) * canvas.clientWidth,
          y: ((1 - y / w) / 2) * canvas.clientHeight,
          isAhead: w > 0,
        }
      },
    )
    const [design, measured] = ends
    // Dividing by a negative w would mirror a point behind the camera into view, so one such end
    // hides the whole pole.
    this.poleOnScreen.value = ends.every(({ isAhead }) => isAhead) ? [design, measured] : undefined
  }
}

/**
 * Also the keys of GlParts.uniforms: a uniform added to a shader needs its name here before render
 * can set it.
 */
const uniformNames = [
  'u_matrix',
  'u_is3d',
  'u_range',
  'u_exaggeration',
  'u_base',
  'u_darken',
  'u_colors',
  'u_opacity',
] as const

/**
 * Belongs to one WebGL context, from onAdd until onRemove.
 */
interface GlParts {
  program: WebGLProgram
  uniforms: Record<(typeof uniformNames)[number], WebGLUniformLocation | null>
  vertexArray: WebGLVertexArrayObject
  vertices: WebGLBuffer
  triangles: WebGLBuffer
  edges: WebGLBuffer
}

function makeParts(gl: WebGL2RenderingContext, mesh: SurfaceMesh): GlParts {
  const program = gl.createProgram()
  for (const [kind, source] of [
    [gl.VERTEX_SHADER, vertexShader],
    [gl.FRAGMENT_SHADER, fragmentShader],
  ] as const) {
    const shader = gl.createShader(kind) as WebGLShader
    gl.shaderSource(shader, source)
    gl.compileShader(shader)
    gl.attachShader(program, shader)
    // Only marks it: the shader lives on until the program it is attached to is deleted.
    gl.deleteShader(shader)
  }
  gl.linkProgram(program)
  const buffer = (kind: number, data: Float32Array | Uint32Array) => {
    const made = gl.createBuffer()
    gl.bindBuffer(kind, made)
    gl.bufferData(kind, data, gl.STATIC_DRAW)
    return made
  }
  const vertexArray = gl.createVertexArray()
  // Bound before the buffers, since it records the attribute pointers and the index buffer.
  gl.bindVertexArray(vertexArray)
  const vertices = buffer(gl.ARRAY_BUFFER, mesh.vertices)
  for (const [name, size, offset] of [
    ['a_place', 3, 0],
    ['a_normal', 3, 3],
    ['a_part', 1, 6],
  ] as const) {
    const place = gl.getAttribLocation(program, name)
    gl.enableVertexAttribArray(place)
    // Ties the attribute to the vertex buffer bound at this moment. Stride and offset are in
    // bytes, four for each number: a_part starts at byte 24.
    gl.vertexAttribPointer(place, size, gl.FLOAT, false, 4 * VERTEX_NUMBERS, 4 * offset)
  }
  const triangles = buffer(gl.ELEMENT_ARRAY_BUFFER, mesh.triangles)
  const edges = buffer(gl.ELEMENT_ARRAY_BUFFER, mesh.edges)
  gl.bindVertexArray(null)
  const uniforms = Object.fromEntries(
    uniformNames.map((name) => [name, gl.getUniformLocation(program, name)]),
  )
  return { program, uniforms: uniforms as GlParts['uniforms'], vertexArray, vertices, triangles, edges }
}

function deleteParts(gl: WebGL2RenderingContext, parts: GlParts): void {
  gl.deleteProgram(parts.program)
  gl.deleteVertexArray(parts.vertexArray)
  for (const buffer of [parts.vertices, parts.triangles, parts.edges]) gl.deleteBuffer(buffer)
}

/** Red, green and blue of "#1B5E20", each from 0 to 1. */
function rgbOf(color: string): number[] {
  // At 3 the slice is "5E", which is 94, or about 0.37.
  return [1, 3, 5].map((at) => Number.parseInt(color.slice(at, at + 2), 16) / 255)
}
